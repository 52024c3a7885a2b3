import {
  addMatchWithTwoUsers,
  dropResponses,
  muteConsoleErrors,
  testBackend,
} from '../../core/backend/testing';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;

let me: Person;
let other: Person;
let event: string;

const as = (person: Person) => world.app.signIn(person);

beforeAll(async () => {
  ({ me, other, event } = await addMatchWithTwoUsers(world.backend));
});
beforeEach(() => as(me));
afterEach(() => jest.restoreAllMocks());

test('sends gifts, pays diamonds and explains refusals', async () => {
  const { MonetizationService } = await import('./monetizationService');
  await as(other);
  const [gift] = (await MonetizationService.getActiveGifts())!;
  const send = (price = gift.coin_cost) =>
    MonetizationService.sendGift(other.id, me.id, event, gift.id, price);
  expect(await send()).toEqual({ success: false, error: 'Insufficient coins in your wallet.' });
  expect(await MonetizationService.sendGift(other.id, me.id, null, gift.id, 1)).toEqual({
    success: false,
    error: 'Missing parameters.',
  });
  await world.backend.sql('insert into coin_ledger (user_id, amount) values ($1, $2)', [
    other.id,
    gift.coin_cost,
  ]);
  expect(await send(1)).toEqual({
    success: false,
    error: `${gift.name} costs ${gift.coin_cost} coins now.`,
  });
  expect(await send()).toMatchObject({ success: true, coins_left: 0 });
  expect(await MonetizationService.getCoinBalance(other.id)).toBe(0);
  await as(me);
  expect(await MonetizationService.getDiamondBalance(me.id)).toBe(gift.coin_cost / 2);
  expect(await MonetizationService.requestCashout(me.id, -5)).toEqual({
    success: false,
    error: 'Invalid diamond amount.',
  });
  expect(await MonetizationService.requestCashout(me.id, 100)).toEqual({
    success: false,
    error: 'Insufficient diamonds balance.',
  });
  await world.backend.sql('insert into diamond_ledger (user_id, amount) values ($1, 100)', [me.id]);
  expect(await MonetizationService.requestCashout(me.id, 100)).toMatchObject({
    success: true,
    fiatAmount: 18,
  });
  expect(await MonetizationService.getCashoutHistory(me.id)).toMatchObject([{ status: 'pending' }]);
});

test('reuses the payment ID until a response arrives', async () => {
  const { payOnce, confirmPendingPayments } = await import('./payOnce');
  const { backendClient } = await import('../../core/backend/backendClient');
  await world.backend.sql('insert into diamond_ledger (user_id, amount) values ($1, 300)', [me.id]);
  const ids: string[] = [];
  /**
   * Sends a cash-out. Each request reaches the backend; `lost` contains statuses that replace its responses.
   */
  const cashOut = (...lost: number[]) =>
    payOnce(me.id, 'cashout', '100', async (p_id) => {
      ids.push(p_id);
      const response = await backendClient.rpc('request_cashout', { p_id, p_diamond_amount: 100 });
      const status = lost.shift();
      return status === undefined ? response : { data: null, error: new Error('Failed to fetch'), status };
    });
  const countStored = async () =>
    (await world.backend.sql('select id from cashout_requests where id = any ($1)', [ids])).length;
  expect(await cashOut(0, 429, 502)).toBeNull();
  expect(await cashOut()).toMatchObject({ status: 200 });
  expect([new Set(ids).size, await countStored()]).toEqual([1, 1]);

  // Simulate an app restart before any response: the cash-out must be found later, and the next one must be
  // new.
  await cashOut(0, 0, 0);
  expect(await confirmPendingPayments(me.id, 'cashout')).toBe(true);
  expect(await confirmPendingPayments(me.id, 'cashout')).toBe(false);
  await cashOut();
  expect([new Set(ids).size, await countStored()]).toEqual([3, 3]);
});

test("doesn't repeat a boost or gig after a lost response", async () => {
  const { AdTokens } = await import('../business/adTokens');
  const { Marketplace } = await import('./market');
  const { confirmPendingPayments } = await import('./payOnce');
  await world.backend.sql('update profiles set vibe_coins = 120 where id = $1', [me.id]);
  muteConsoleErrors();
  dropResponses('redeem_ad_gift', 3);
  expect(await AdTokens.redeem(me.id, 'spark')).toMatchObject({ ok: false });
  expect(await AdTokens.redeem(me.id, 'spark')).toMatchObject({ ok: true });
  expect(await world.backend.sql('select vibe_coins from profiles where id = $1', [me.id])).toEqual([
    { vibe_coins: 70 },
  ]);

  const sofa = { title: 'Move a sofa', pay_rands: 300 };
  dropResponses('create_gig_post', 3);
  expect(await Marketplace.postGig(me.id, sofa)).toMatchObject({ isStored: false });
  // Posting another gig before the first one is confirmed must not replace it.
  expect(await Marketplace.postGig(me.id, { ...sofa, title: 'Move a bed' })).toMatchObject({
    isStored: true,
  });
  expect(await confirmPendingPayments(me.id, 'gig')).toBe(true);
  // The first gig is confirmed by now, so posting it again creates a new one.
  expect(await Marketplace.postGig(me.id, sofa)).toMatchObject({ isStored: true });
  const gigs = await world.backend.sql('select title from gig_posts order by title');
  expect(gigs.map(({ title }) => title)).toEqual(['Move a bed', 'Move a sofa', 'Move a sofa']);
});

test('accepts one council vote from eligible users while voting is open', async () => {
  const { CANNED_PROPOSALS, RoyalGovernance } = await import('./royalGovernance');
  jest.spyOn(console, 'error').mockImplementation(() => {});
  expect(await RoyalGovernance.generateAutonomousProposal()).toBeNull();
  await world.backend.sql(`update profiles set role = 'admin', vibe_score = 499.5 where id = $1`, [me.id]);
  const filed = await RoyalGovernance.generateAutonomousProposal();
  expect(CANNED_PROPOSALS).toContain(filed);
  const [decree] = (await RoyalGovernance.getOpenProposals())!;
  expect(decree).toMatchObject({ title: filed!.proposal_title, governance_votes: [] });

  const vote = () => RoyalGovernance.castRoyalVote(me.id, decree.id, 'no');
  await expect(vote()).rejects.toThrow('Insufficient Voru Score to enter the Royal Council.');
  await world.backend.sql('update profiles set vibe_score = 500 where id = $1', [me.id]);
  expect(await vote()).toBe(true);
  await expect(vote()).rejects.toThrow('You have already voted on this decree.');
  await as(other);
  // Votes of other users must stay hidden.
  expect(await RoyalGovernance.getOpenProposals()).toMatchObject([{ governance_votes: [] }]);
  await world.backend.sql(`update governance_proposals set status = 'closed'`);
  expect(await RoyalGovernance.getOpenProposals()).toEqual([]);
  await world.backend.sql('update profiles set vibe_score = 500 where id = $1', [other.id]);
  await expect(RoyalGovernance.castRoyalVote(other.id, decree.id, 'yes')).rejects.toThrow(
    'The vote is closed.',
  );
});

test('shows admins the latest error of each failed job', async () => {
  const { getFailedJobs } = await import('./failedJobs');
  await world.backend.sql(
    `insert into client_errors (label, message, created_at) values
      ('job app.end_beacons', 'too old', now() - interval '25 hours'),
      ('job app.offer_free_places', 'earlier', now() - interval '2 hours'),
      ('job app.offer_free_places', 'division by zero', now() - interval '1 hour'),
      ('Feed.load', 'not a job', now())`,
  );
  await world.backend.sql(`update profiles set role = 'admin' where id = $1`, [me.id]);
  await as(other);
  expect(await getFailedJobs()).toEqual([]);
  await as(me);
  expect(await getFailedJobs()).toMatchObject([
    { label: 'job app.offer_free_places', message: 'division by zero' },
  ]);
});
