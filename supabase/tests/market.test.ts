/*
 * Checks the rules for service bookings, gigs and offers by acting as several signed-in users of
 * one test database. The users act through their own clients, so the database's permissions apply
 * to them, while backend.sql and backend.insert arrange rows and read results directly. The people
 * and the provider's offer are shared, and balances, trust, notifications and blocks carry over,
 * so the tests depend on their order. A test that changes the offer or a profile restores it at
 * the end, and amounts are often compared with a value read shortly before.
 */
import { randomUUID } from 'node:crypto';
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { errorMessage } from './helpers';

let backend: TestBackend;
let client: Person;
let provider: Person;
let stranger: Person;
let child: Person;
let admin: Person;
let node: string;

const SOWETO = { lat: -26.25, lon: 27.9 };

/**
 * Returns the columns that other users' actions may change. The score is excluded, because it is recalculated
 * at any time.
 */
const profile = async (who: Person) =>
  (
    await backend.sql(
      'select wallet_balance, xp, social_integrity_score, deleted_at from profiles where id = $1',
      [who.id],
    )
  )[0];

beforeAll(async () => {
  backend = await startBackend();
  [client, provider, stranger, child, admin] = await backend.people(
    'client',
    'provider',
    'stranger',
    'child',
    'worker',
  );
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  // 365 × 15 = 5475 days, a few days less than 15 years, so this account stays a minor on whatever
  // day the tests run.
  await backend.sql(`update profiles set birth_date = current_date - 365 * 15 where id = $1`, [child.id]);
  // Without a where clause this places all accounts that exist now at the same point. People whom
  // later tests create don't get this position here.
  await backend.sql('update profiles set lat = $1, lon = $2', [SOWETO.lat, SOWETO.lon]);
  // The price of a booking is the middle of this range in whole rands: (100 + 251) / 2 = 175.5,
  // rounded to R 176. That is the 17,600 cents which insertBooking sends by default, so changing
  // one number here means changing the other too.
  node = await backend.insert('service_nodes', {
    user_id: provider.id,
    service_type: 'DJ',
    price_min: 100,
    price_max: 251,
    available: true,
  });
}, 60_000);
// If startBackend fails, backend is still undefined. The optional call keeps the cleanup from
// adding a second error to the real one.
afterAll(() => backend?.stop());

/**
 * Also sends a status and a payment date that a client isn't allowed to choose. The first test
 * expects escrow_held and null in the answer, so the database must replace both. Errors are
 * returned and not thrown, which lets tests inspect a refusal. The overrides come last and can
 * replace any column, for example to reuse an id or book another provider's offer.
 */
const insertBooking = (who: Person, overrides: Record<string, unknown> = {}) =>
  who.client
    .from('service_bookings')
    .insert({
      client_id: who.id,
      provider_id: provider.id,
      service_node_id: node,
      pickup_address: '7 Vilakazi St',
      amount_cents: 17_600,
      status: 'completed',
      paid_at: '2026-01-01',
      ...overrides,
    })
    .select('id, amount_cents, estimated_price, service_type, status, paid_at')
    .single();

/** Creates a booking with the same columns as the app. */
async function createBooking(who = client) {
  const { data, error } = await insertBooking(who);
  if (error) throw error;
  return data;
}
/**
 * Along with the status, this tries to change the amount, the payment date and the client. A test
 * that reads the row afterwards therefore also checks that these columns were ignored. If the user
 * can't see the booking, the result is an empty list without an error.
 */
const move = (who: Person, id: string, status: string) =>
  who.client
    .from('service_bookings')
    .update({ status, amount_cents: 9_999_999, paid_at: '2026-01-01', client_id: who.id })
    .eq('id', id)
    .select('status');
const complain = (who: Person, id: string) =>
  who.client.rpc('dispute_booking', { p_booking_id: id, p_reason: 'late' });
/**
 * Uses the service client, because settle_dispute refuses the accounts of clients, providers and
 * admins alike.
 */
const settle = async (id: string, p_outcome: string) =>
  (await backend.service()).rpc('settle_dispute', { p_booking_id: id, p_outcome });
const stateOf = async (id: string) =>
  (await backend.sql('select status, amount_cents, paid_at from service_bookings where id = $1', [id]))[0];

/** Returns the titles of the user's notifications about a subject, oldest first. */
const notificationTitles = async (who: Person, about: string) =>
  (
    await backend.sql(
      'select title from notifications where recipient_id = $1 and subject_id = $2 order by created_at, title desc',
      [who.id, about],
    )
  ).map(({ title }) => title);

describe('bookings', () => {
  test('store the displayed price once and notify the provider', async () => {
    // The caller chooses the id, so sending the same booking again hits the unique key (23505) and
    // can't book twice.
    const id = randomUUID();
    const { data } = await insertBooking(client, { id });
    expect(data).toEqual({
      id,
      amount_cents: 17_600,
      estimated_price: 176,
      service_type: 'DJ',
      status: 'escrow_held',
      paid_at: null,
    });
    // The middle of the range becomes (100 + 9900) / 2 = R 5000. The refusal carries this amount
    // in words in its message and as 500000 cents in its details.
    await backend.sql('update service_nodes set price_max = 9900 where id = $1', [node]);
    // After a price change, the stored booking stays and a new one is refused with the current price.
    expect((await insertBooking(client, { id })).error).toMatchObject({ code: '23505' });
    expect((await insertBooking(stranger, { id })).error).toMatchObject({ code: '23505' });
    expect((await insertBooking(client)).error).toMatchObject({
      message: 'invalid input: the price is now R 5000',
      details: '500000',
    });
    await backend.sql('update service_nodes set price_max = 251 where id = $1', [node]);
    // An outdated list can't book another service at the same price.
    expect(errorMessage(await insertBooking(client, { service_type: 'Full Move' }))).toBe(
      'invalid input: they offer something else now, DJ. Nothing was booked',
    );
    // Providers without a service or a price can't be booked.
    for (const missing of ['service_type = null', 'price_min = null', 'price_min = 0, price_max = 0']) {
      await backend.sql(`update service_nodes set ${missing} where id = $1`, [node]);
      // An amount of 0 would match a price range of 0 to 0. The refusal must therefore come from
      // the missing price and not from a difference between the two amounts.
      expect((await insertBooking(client, { amount_cents: 0 })).error?.message).toContain('not available');
      expect((await client.client.rpc('market_offers')).data).toEqual([]);
      // Resets the whole row after each round, so that the next one lacks just the columns it
      // names. There is no where clause, which works because the provider's offer is the only one
      // so far.
      await backend.sql(`update service_nodes set service_type = 'DJ', price_min = 100, price_max = 251`);
    }
    expect((await client.client.rpc('market_offers')).data).toHaveLength(1);
    // One booking succeeded and many were refused. A single notification shows that refused
    // attempts don't reach the provider. This needs to run before other tests book the same
    // provider.
    const notices = await provider.client.from('notifications').select('type, title, body, actor_id');
    expect(notices.data).toEqual([
      {
        type: 'booking',
        title: 'You have a new booking',
        body: 'DJ · R 176 · See when and where',
        actor_id: client.id,
      },
    ]);
    expect((await client.client.from('notifications').select('type, title')).data).toEqual([
      { type: 'booked', title: 'You booked @provider' },
    ]);
  });

  test('only the client can release the payment, which is rewarded once a day', async () => {
    // The two bookings are created one after the other on the same day. The second is kept for the
    // end of the test, where it must not be rewarded again.
    const [booking, second] = [await createBooking(), await createBooking()];
    const before = await profile(provider);
    // The stranger can't see the row, so the update matches nothing and gives no error. The
    // provider can see it and gets an explicit refusal instead.
    expect((await move(stranger, booking.id, 'completed')).data).toEqual([]);
    expect(errorMessage(await move(provider, booking.id, 'completed'))).toContain('permission denied');
    expect(errorMessage(await move(client, booking.id, 'disputed'))).toContain('permission denied');
    expect(await profile(provider)).toEqual(before);

    // Four releases at once, like repeated taps or retries. All of them report success, but the
    // provider is paid once: 176 rands and 200 XP, with a single wallet transaction.
    const releases = await Promise.all([1, 2, 3, 4].map(() => move(client, booking.id, 'completed')));
    expect(releases.map(({ data }) => data?.[0].status)).toEqual(Array(4).fill('completed'));
    expect(await stateOf(booking.id)).toEqual({ status: 'completed', amount_cents: 17_600, paid_at: null });
    // The SQL driver returns numeric columns as strings, so balance and score are compared as
    // text. The API query below returns the same amount as the number 176.
    const after = { wallet_balance: '176.00', xp: before.xp + 200, social_integrity_score: '84.5' };
    expect(await profile(provider)).toMatchObject(after);
    expect(
      (await provider.client.from('wallet_transactions').select('amount, direction, reason')).data,
    ).toEqual([{ amount: 176, direction: 'credit', reason: 'booking_complete' }]);

    // A review changes the provider's trust by its stars, and an edited review by the difference.
    const review = (who: Person, id: string, p_rating: number) =>
      who.client.rpc('submit_service_review', { p_booking_id: id, p_rating, p_comment: 'ok' });
    for (const who of [stranger, provider]) expect((await review(who, booking.id, 5)).error).not.toBeNull();
    expect((await review(client, booking.id, 1)).data).toMatchObject({
      provider_id: provider.id,
      reviewer_id: client.id,
    });
    // One star takes 10.5 points from 84.5. Changing it to three stars replaces this effect with a
    // gain of 7, counted from 84.5 again: 84.5 + 7 = 91.5. Added on top of 74, the gain would give
    // just 81.
    expect((await profile(provider)).social_integrity_score).toBe('74.00');
    await review(client, booking.id, 3);
    expect((await profile(provider)).social_integrity_score).toBe('91.50');

    // A second booking on the same evening can be completed, but changes neither XP nor trust.
    await move(client, second.id, 'completed');
    await review(client, second.id, 5);
    // The money is still paid for the second booking: 2 × 176 = 352. Just the reward is limited to
    // once a day.
    expect(await profile(provider)).toMatchObject({
      wallet_balance: '352.00',
      xp: after.xp,
      social_integrity_score: '91.50',
    });
  });

  test('changing a rating replaces its effect on trust', async () => {
    const [expert, rival] = await backend.people('expert', 'rival');
    // The score starts at its upper end, where five stars can't add anything.
    await backend.sql('update profiles set social_integrity_score = 100 where id = $1', [expert.id]);
    const job = { client_id: rival.id, provider_id: expert.id, status: 'completed' };
    const p_booking_id = await backend.insert('service_bookings', job);
    const trusts: number[] = [];
    for (const p_rating of [5, 1, 5, 1]) {
      await rival.client
        .rpc('submit_service_review', { p_booking_id, p_rating, p_comment: '' })
        .throwOnError();
      trusts.push(Number((await profile(expert)).social_integrity_score));
    }
    // One star costs 10.5 points, and five stars bring the score back to 100 and not beyond. If a
    // change took back more than the earlier review had really added, the score would sink with
    // each round and the last value would be below 89.5.
    expect(trusts).toEqual([100, 89.5, 100, 89.5]);
  });

  test('a dispute is filed once, and only support can settle it', async () => {
    // The names tell how the bookings end. The admin is the client of the first one, which is paid
    // and later settled as unpaid; the second one is settled as done.
    const [unpaid, done] = [await createBooking(admin), await createBooking()];
    // An amount above a thousand rands with cents checks the whole price format in the
    // notifications: 110050 cents become R 1,100.50.
    await backend.sql('update service_bookings set amount_cents = 110050 where id = $1', [done.id]);
    const before = await profile(provider);
    expect(errorMessage(await complain(stranger, done.id))).toContain('permission denied');
    // Both sides complain at the same time, the client twice. All three calls succeed, but they
    // share one row in disputes.
    const told = await Promise.all([provider, client, client].map((who) => complain(who, done.id)));
    expect(told.map(({ data }) => data)).toEqual(Array(3).fill('disputed'));
    expect(await backend.sql('select status from disputes where booking_id = $1', [done.id])).toHaveLength(1);
    // An open dispute freezes the payment: the client can't release it any more, and the
    // provider's balance, XP and trust stay as they were.
    expect(errorMessage(await move(client, done.id, 'completed'))).toContain('permission denied');
    expect(await profile(provider)).toEqual(before);

    for (const who of [client, provider, admin])
      expect(
        errorMessage(await who.client.rpc('settle_dispute', { p_booking_id: done.id, p_outcome: 'done' })),
      ).toContain('permission denied');
    // The same result is sent twice. The second call must succeed without paying again, which the
    // balance below confirms.
    for (const _ of [1, 2]) expect((await settle(done.id, 'done')).error).toBeNull();
    expect(await stateOf(done.id)).toMatchObject({ status: 'completed' });
    // The other side is notified of the dispute, and both of its result.
    const disputeNotifications = await backend.sql(
      `select n.type, n.recipient_id = d.raised_by as by, split_part(n.body, ' · ', 2) as price from notifications n join disputes d on d.booking_id = n.subject_id where n.subject_id = $1 and n.type in ($2, $3) order by 1, 2`,
      [done.id, 'disputed', 'settled'],
    );
    expect(disputeNotifications).toEqual([
      { type: 'disputed', by: false, price: 'R 1,100.50' },
      { type: 'settled', by: false, price: 'R 1,100.50' },
      { type: 'settled', by: true, price: 'R 1,100.50' },
    ]);
    const balanceAfterPayment = Number(before.wallet_balance) + 1100.5;
    expect(Number((await profile(provider)).wallet_balance)).toBe(balanceAfterPayment);

    // A dispute after the payment takes the money back once, and only the trust that was gained.
    await move(admin, unpaid.id, 'completed');
    // Trust stops at 100, so the gain can be smaller than the usual reward. From 91.5, for
    // example, the release adds just 8.5 points, and settling the booking as unpaid must take back
    // 8.5. Taking back the full reward would leave the provider with less trust than before the
    // booking.
    expect(await profile(provider)).toMatchObject({ social_integrity_score: '100' });
    expect(Number((await profile(provider)).wallet_balance)).toBe(balanceAfterPayment + 176);
    await complain(admin, unpaid.id);
    for (const _ of [1, 2]) expect((await settle(unpaid.id, 'unpaid')).error).toBeNull();
    expect(await stateOf(unpaid.id)).toMatchObject({ status: 'unpaid' });
    const { social_integrity_score } = before;
    expect(await profile(provider)).toMatchObject({ social_integrity_score });
    expect(Number((await profile(provider)).wallet_balance)).toBe(balanceAfterPayment);
    // Repeating a result is accepted, but replacing it with the other one is not. A settled
    // dispute is final, for a new complaint as well.
    expect((await settle(unpaid.id, 'done')).error).not.toBeNull();
    expect(errorMessage(await complain(admin, unpaid.id))).toContain('support has decided');
  });

  test('only client and provider can read a booking, dispute and review', async () => {
    // The client is hidden from everybody else here, but the provider must still see the name of
    // the person who booked, as my_bookings shows below.
    await backend.sql(`update profiles set identity_mode = 'ghost', is_discoverable = false where id = $1`, [
      client.id,
    ]);
    // A query that is refused counts as 0, just like one that finds no rows. Guests and strangers
    // can therefore be checked alike, whichever way the database keeps the rows from them.
    const read = async (db: Person['client'], table: string) =>
      (await db.from(table).select('*')).data?.length ?? 0;
    for (const table of ['service_bookings', 'disputes', 'service_reviews']) {
      expect([table, await read(backend.guest(), table), await read(stranger.client, table)]).toEqual([
        table,
        0,
        0,
      ]);
      // Relies on the bookings, the dispute and the review from the tests above. Without them, the
      // zeros for the stranger would prove nothing. The table name is part of the comparison so
      // that a failure shows which table it was.
      expect([table, await read(provider.client, table)]).not.toEqual([table, 0]);
    }
    expect((await stranger.client.rpc('my_bookings')).data).toEqual([]);
    const { data } = await provider.client.rpc('my_bookings');
    expect(data[0]).toMatchObject({
      client: { id: client.id, username: 'client' },
      provider: { id: provider.id },
      pickup_address: '7 Vilakazi St',
    });
    await backend.sql(`update profiles set identity_mode = 'public', is_discoverable = true where id = $1`, [
      client.id,
    ]);
  });

  test('erasing an account anonymizes its bookings and reviews, but keeps their value', async () => {
    const leavingUser = await backend.person('leaver');
    const { id } = await createBooking(leavingUser);
    // Stays unpaid on purpose: one finished and one open booking are needed to see how leaving
    // affects each.
    const heldBooking = await createBooking(leavingUser);
    await move(leavingUser, id, 'completed');
    await leavingUser.client.rpc('submit_service_review', {
      p_booking_id: id,
      p_rating: 4,
      p_comment: 'kind',
    });
    // Lists what counts towards the provider's score from bookings. The list must be the same
    // after the erasure, so the provider keeps the credit for work done for somebody who has left.
    const worth = () =>
      backend.sql(`select action_kind, ref from app.scored_actions($1, 'booking') order by ref`, [
        provider.id,
      ]);
    const before = await worth();

    // The account can't be erased while a payout is pending.
    const cashout = await backend.insert('cashout_requests', {
      user_id: leavingUser.id,
      diamond_amount: 100,
      fiat_amount: 18,
    });
    const erase = async () =>
      (await backend.sql('select erase_account($1) as done', [leavingUser.id]))[0].done;
    // False means that the erasure has to be tried again later. The account is marked as deleted
    // all the same, and this is enough to turn the open booking into a dispute.
    expect(await erase()).toBe(false);
    expect((await profile(leavingUser)).deleted_at).not.toBeNull();
    // The booking becomes a dispute, and support decides whether the job was done. The provider can read it
    // until the account is erased.
    const readHeldBooking = async () =>
      (await provider.client.rpc('my_bookings')).data.find(
        (bookingRow: { id: string }) => bookingRow.id === heldBooking.id,
      );
    const expectedBooking = { client: null, status: 'disputed', pickup_address: '7 Vilakazi St' };
    expect(await readHeldBooking()).toMatchObject(expectedBooking);
    await backend.sql(`update cashout_requests set status = 'completed' where id = $1`, [cashout]);
    expect(await erase()).toBe(true);
    expect(await notificationTitles(provider, heldBooking.id)).toEqual(['A booking is disputed']);
    await settle(heldBooking.id, 'unpaid');

    // After the erasure the row has lost the client's id and the address as well as the name. It
    // still exists with its status, because the provider needs to see how the dispute ended.
    const anonymized = { client: null, client_id: null, pickup_address: null };
    expect(await readHeldBooking()).toMatchObject({ ...anonymized, status: 'unpaid' });
    const [review] = await backend.sql('select * from service_reviews where booking_id = $1', [id]);
    expect(review).toMatchObject({ reviewer_id: null, provider_id: provider.id, rating: 4 });
    expect(await worth()).toEqual(before);
  });

  test('hides new names from former clients and providers', async () => {
    const [her, him] = await backend.people('her_old_name', 'him');
    const job = { client_id: him.id, provider_id: her.id, pickup_address: 'I find you', status: 'completed' };
    const p_booking_id = await backend.insert('service_bookings', job);
    const gig_id = await backend.insert('gig_posts', { user_id: him.id, title: 'Promoter' });
    await her.client.rpc('accept_gig', { p_gig_id: gig_id, p_worker_id: her.id }).throwOnError();
    // Collects the three places where he could read her name: the title of a new notification, the
    // provider in his bookings, and the taker in the list of his gigs.
    const told = async () => {
      // Moves the existing notifications two days back, so that the one requested next is the only
      // recent one.
      await backend.sql(`update notifications set created_at = created_at - interval '2 days'`);
      await him.client.rpc('send_notification', { p_type: 'booked', p_subject_id: p_booking_id });
      const { data: notices } = await him.client.from('notifications').select('title').eq('type', 'booked');
      const [booking] = (await him.client.rpc('my_bookings')).data;
      const gigs = (await him.client.rpc('market_gigs')).data;
      const { takers } = gigs.find(({ id }: { id: string }) => id === gig_id);
      return [notices!.at(-1)!.title, booking.provider?.username, takers[0]?.username];
    };
    const before = ['You booked @her_old_name', 'her_old_name', 'her_old_name'];
    expect(await told()).toEqual(before);
    // She takes a new name in another identity mode. He must keep seeing the name he knew, because
    // the new one would tell him who she has become.
    await backend.sql(
      `update profiles set identity_mode = 'celebrity', username = 'new_life' where id = $1`,
      [her.id],
    );
    expect(await told()).toEqual(before);

    const review = (p_comment: string) =>
      him.client.rpc('submit_service_review', { p_booking_id, p_rating: 1, p_comment }).throwOnError();
    // Reads everything he wrote to her in free text: his review, and the address both through the
    // function and directly from the table. Hiding it in one of these places alone would not be
    // enough.
    const read = async () => [
      (await her.client.from('service_reviews').select('comment')).data,
      (await her.client.rpc('my_bookings')).data[0].pickup_address,
      (await her.client.from('service_bookings').select('pickup_address')).data,
    ];
    await review('Late');
    expect(await read()).toEqual([[{ comment: 'Late' }], 'I find you', [{ pickup_address: 'I find you' }]]);
    await backend.insert('user_blocks', { blocker_id: her.id, blocked_id: him.id });
    // After the block he can still change his review without an error. His text, old or new, no
    // longer reaches her: the address was harmless before the block, but as a message in a review
    // it must disappear too.
    await review('I find you');
    expect(await read()).toEqual([[], null, []]);
    // The old notification title stays, but his lists no longer give her name at all.
    expect(await told()).toEqual([before[0], undefined, undefined]);
  });

  test('after a block, open bookings are questioned and finished ones can be paid', async () => {
    const [mover, customer] = await backend.people('busy_mover', 'customer');
    const deal = async (client_id: string, provider_id: string, status = 'escrow_held', overrides = {}) => {
      const job = {
        client_id,
        provider_id,
        service_type: 'Bakkie',
        amount_cents: 30_000,
        status,
        ...overrides,
      };
      return backend.insert('service_bookings', job);
    };
    const gig_id = await backend.insert('gig_posts', { user_id: customer.id, title: 'Carry a sofa' });
    const gig = await backend.insert('gig_acceptances', { gig_id, worker_id: mover.id });
    const [open, done] = [await deal(customer.id, mover.id), await deal(customer.id, mover.id, 'completed')];
    // Returns three lists of titles in a fixed order: for the open booking, for the finished one
    // and for the gig.
    const told = async (who: Person) =>
      Promise.all([open, done, gig].map((about) => notificationTitles(who, about)));
    const promptTitles = ['Is your booking still on?'];

    // Just the person who was blocked is asked about the open booking, and the one who blocks
    // hears nothing. After the second block, in the other direction, the customer is asked as
    // well. The finished booking stays quiet both times.
    await backend.insert('user_blocks', { blocker_id: customer.id, blocked_id: mover.id });
    expect(await told(mover)).toEqual([promptTitles, [], ['About the gig you took']]);
    expect(await told(customer)).toEqual([[], [], []]);
    await backend.insert('user_blocks', { blocker_id: mover.id, blocked_id: customer.id });
    expect(await told(customer)).toEqual([promptTitles, [], ['About your gig']]);
    // Even with blocks in both directions, the customer can still release the payment for work
    // that was done.
    expect((await move(customer, open, 'completed')).error).toBeNull();

    // A block affects only bookings that are still to come.
    const family = await backend.person('family');
    // Both bookings were made 20 days ago (86,400,000 ms are one day), so they differ just in the
    // planned date. That date must decide whether a booking is still to come, not the day it was
    // made.
    const booked = (scheduled_at: string) =>
      deal(family.id, mover.id, 'escrow_held', {
        created_at: new Date(Date.now() - 20 * 86_400_000),
        scheduled_at,
      });
    const [coming, past] = [await booked('2099-01-31 09:00'), await booked('2026-01-31 09:00')];
    await backend.insert('user_blocks', { blocker_id: mover.id, blocked_id: family.id });
    expect([await notificationTitles(family, coming), await notificationTitles(family, past)]).toEqual([
      promptTitles,
      [],
    ]);
    // When the mover ends the block, they are also asked whether the booking is still on: the client may have
    // found another provider.
    expect(await notificationTitles(mover, coming)).toEqual([]);
    // The family was already asked when the block began, so ending it must not ask them a second
    // time. The past booking still causes no notification for either side.
    await mover.client.from('user_blocks').delete().eq('blocked_id', family.id).throwOnError();
    expect([
      await notificationTitles(mover, coming),
      await notificationTitles(mover, past),
      await notificationTitles(family, coming),
    ]).toEqual([promptTitles, [], promptTitles]);
    const { data } = await mover.client.from('notifications').select('body').eq('subject_id', coming);
    expect(data).toEqual([{ body: expect.stringContaining('Ask them whether it is still on') }]);
  });

  test('notifies a waiting client of every message from the mover', async () => {
    const [mover, ...clients] = await backend.people('new_mover', 'gate_1', 'gate_2', 'gate_3');
    const messages = ['I am outside', 'The blue bakkie', 'Which flat?'];
    const rung = [];
    for (const who of clients) {
      // The booking is what makes these messages urgent: the client is waiting for the mover.
      await backend.insert('service_bookings', { client_id: who.id, provider_id: mover.id });
      for (const body of messages) {
        const message = { sender_id: mover.id, recipient_id: who.id, body };
        await mover.client.from('messages').insert(message).throwOnError();
      }
      rung.push(
        (await who.client.from('notifications').select('body').eq('actor_id', mover.id)).data?.length,
      );
    }
    // The mover sends nine messages in quick succession, three to each client. All must ring, so
    // neither repeated messages to one person nor the sender's total may silence them.
    expect(rung).toEqual([3, 3, 3]);
  });

  test('a booking raises the limit of unanswered messages for both sides', async () => {
    const [mover, lateMover, family] = await backend.people('at_the_gate', 'late_mover', 'at_home');
    await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [family.id]);
    // Returns just the refusals, so the length of the result tells how many of the messages were
    // rejected.
    const write = async (from: Person, to: Person, times: number) => {
      const refusals = [];
      for (let attempt = 0; attempt < times; attempt++) {
        const message = { sender_id: from.id, recipient_id: to.id, body: 'At the gate' };
        refusals.push(errorMessage(await from.client.from('messages').insert(message)));
      }
      return refusals.filter(Boolean);
    };
    const waits = 'permission denied: wait for them to accept';
    // The first pair writes from provider to client, the second from client to provider. The
    // raised limit must apply in both directions.
    for (const [from, to] of [
      [mover, family],
      [family, lateMover],
    ]) {
      const provider_id = from === mover ? mover.id : lateMover.id;
      // Three messages pass without a booking and the fourth is refused.
      expect(await write(from, to, 4)).toEqual([waits]);
      const id = await backend.insert('service_bookings', { client_id: family.id, provider_id });
      // With an open booking, 27 of these 28 messages pass. Together with the first three, that
      // makes a limit of 30 unanswered messages.
      expect(await write(from, to, 28)).toEqual([waits]);
      // Leaves 30 - 9 = 21 messages, which is below the limit for an open booking but above the
      // normal limit of three. The refusal after the booking is completed therefore shows that the
      // lower limit applies again.
      await backend.sql(
        'delete from messages where sender_id = $1 and id in (select id from messages where sender_id = $1 limit 9)',
        [from.id],
      );
      await move(family, id, 'completed');
      expect(await write(from, to, 1)).toEqual([waits]);
    }
    // The family is in ghost mode. The mover can find the conversation, but must not learn the
    // user name from it, and the booking must not open a regular chat room either.
    const [{ partner }] = (await mover.client.rpc('get_conversations')).data;
    expect(partner.username).not.toBe('at_home');
    expect(
      await backend.sql('select from dm_rooms where $1 in (participant_1, participant_2)', [family.id]),
    ).toEqual([]);
  });

  test('a booked provider is notified even after five gigs of the same client', async () => {
    const worker = await backend.person('job_seeker');
    for (let gig = 0; gig < 5; gig++) {
      const p_gig_id = await backend.insert('gig_posts', { user_id: stranger.id, title: `Job ${gig}` });
      // Taking a gig notifies its poster in the worker's name. After five of these, the booking by
      // the same worker must still reach its provider.
      await worker.client.rpc('accept_gig', { p_gig_id, p_worker_id: worker.id }).throwOnError();
    }
    expect(await notificationTitles(provider, (await createBooking(worker)).id)).toEqual([
      'You have a new booking',
    ]);
    // Gigs that stay behind would show up in market_gigs, and later tests compare that list as a
    // whole.
    await backend.sql('delete from gig_posts');
  });

  test.each(['client', 'provider'])(
    'a booking is disputed once its %s turns out to be a minor',
    async (young) => {
      // The names contain the side that is young, so the two runs create different accounts in the
      // shared database.
      const [kid, adult] = await Promise.all(
        ['kid', 'adult'].map((side) => backend.person(`${young}_${side}`)),
      );
      // In both runs she is the client and he is the provider. Just the question which of them is
      // the minor changes.
      const [her, him] = young === 'client' ? [kid, adult] : [adult, kid];
      const job = {
        client_id: her.id,
        provider_id: him.id,
        amount_cents: 30_000,
        pickup_address: '7 Vilakazi St',
      };
      const [open, done] = [
        await backend.insert('service_bookings', job),
        await backend.insert('service_bookings', { ...job, status: 'completed' }),
      ];
      const gig_id = await backend.insert('gig_posts', { user_id: her.id, title: 'Carry a sofa' });
      const gig = await backend.insert('gig_acceptances', { gig_id, worker_id: him.id });
      // Uses 1 January of the year, so the person has reached exactly the given age on any day of
      // the year. The change goes through the user's own account, as it would in the app.
      const born = (years: number) =>
        kid.client
          .from('profiles')
          .update({ birth_date: `${new Date().getFullYear() - years}-01-01` })
          .eq('id', kid.id);
      await born(30).throwOnError();
      expect(await stateOf(open)).toMatchObject({ status: 'escrow_held' });
      await born(15).throwOnError();
      // A changed birthday doesn't cancel the payment for a finished job; support decides.
      expect([await stateOf(open), await stateOf(done)]).toMatchObject([
        { status: 'disputed' },
        { status: 'completed' },
      ]);
      // The finished job was inserted directly and paid nothing, so a balance of 0 shows that the
      // new birthday didn't move any money.
      expect(Number((await profile(him)).wallet_balance)).toBe(0);
      expect(await backend.sql('select from gig_acceptances where id = $1', [gig])).toEqual([]);
      const told = async (who: Person) =>
        (
          await backend.sql(
            `select type, body from notifications where recipient_id = $1 and subject_id in ($2, $3, $4) order by type`,
            [who.id, open, done, gig],
          )
        ).map(({ type, body }) => [type, body]);
      // The minor is told the reason, namely the age limit, for the booking and for the gig.
      expect(await told(kid)).toEqual([
        [
          'disputed',
          expect.stringContaining('R 300 · Services are for people of 18 and over · Support decides'),
        ],
        ['gig_off', expect.stringContaining('Gigs are for people of 18 and over')],
      ]);
      // The other side doesn't learn the user's age.
      expect(await told(adult)).toEqual([
        [
          'disputed',
          expect.stringMatching(/If it isn't done yet, (look for somebody else|don't go there) · Support/),
        ],
        ['gig_off', expect.stringContaining("can't keep to it")],
      ]);
      // If the client is the minor, the adult provider must no longer see where they live. If the
      // provider is the minor, the address stays in his list.
      expect((await him.client.rpc('my_bookings')).data[0].pickup_address).toBe(
        young === 'client' ? null : '7 Vilakazi St',
      );
      await backend.sql('delete from gig_posts');
    },
  );

  test("a deleted account's clients and providers are notified and refunded", async () => {
    const [leavingUser, poster] = await backend.people('mover', 'poster');
    // With the same lower and upper price the middle is 300, so the 30,000 cents in the bookings
    // match the offer.
    const offer = { user_id: leavingUser.id, service_type: 'Bakkie', price_min: 300, price_max: 300 };
    const service_node_id = await backend.insert('service_nodes', { ...offer, available: true });
    const job = { provider_id: leavingUser.id, service_node_id, amount_cents: 30_000 };
    const [open, done] = [await insertBooking(client, job), await insertBooking(client, job)];
    await move(client, done.data!.id, 'completed');
    // The date belongs to the acceptance, not to the gig. It decides whether the agreement still
    // counts as current when the account is deleted.
    const gig = async (user_id: string, worker_id: string, created_at = new Date()) => {
      const gig_id = await backend.insert('gig_posts', { user_id, title: 'Carry a sofa' });
      return backend.insert('gig_acceptances', { gig_id, worker_id, created_at });
    };
    const gigs = [await gig(leavingUser.id, client.id), await gig(poster.id, leavingUser.id)];
    // An acceptance this old counts as over. Its poster gets no notification, and it is the one
    // row that remains after the deletion.
    const old = await gig(poster.id, leavingUser.id, new Date('2026-01-01'));

    // From here on the account is marked for deletion but still exists, and this step already
    // sends the notifications. The erasure further down must not send them again.
    await leavingUser.client.rpc('request_deletion', { p_user_id: leavingUser.id }).throwOnError();
    const told = async () => [
      await notificationTitles(client, open.data!.id),
      await notificationTitles(client, gigs[0]),
      await notificationTitles(poster, gigs[1]),
      await notificationTitles(poster, old),
    ];
    const words = [
      ['You booked @mover', 'Your booking is off'],
      ['About the gig you took'],
      ['About your gig'],
      [],
    ];
    expect(await told()).toEqual(words);
    // When the provider leaves, an open booking becomes unpaid at once, because the work can't be
    // done any more. A client who leaves turns it into a dispute instead, as the test of an erased
    // account shows. The finished booking keeps its status.
    expect([await stateOf(open.data!.id), await stateOf(done.data!.id)]).toMatchObject([
      { status: 'unpaid' },
      { status: 'completed' },
    ]);
    // A settled booking can't be disputed, even if an outdated list still offers it.
    expect(errorMessage(await complain(client, open.data!.id))).toContain('stays unpaid');
    // Keeping the account doesn't restore gigs, because the others were notified that they are off.
    await leavingUser.client.rpc('keep_account', { p_user_id: leavingUser.id }).throwOnError();
    const remaining = await backend.sql('select id from gig_acceptances where id = any ($1)', [
      [...gigs, old],
    ]);
    expect(remaining).toEqual([{ id: old }]);
    // Erasing the account sends no second notification and removes the name.
    expect(await backend.sql('select erase_account($1) as done', [leavingUser.id])).toEqual([{ done: true }]);
    expect(await told()).toEqual([['Your booking', 'Your booking is off'], ...words.slice(1)]);
  });
});

describe('the marketplace', () => {
  // Searches around the point where the shared accounts are, within 10 km unless a test overrides
  // it. Null stands for a visitor who isn't signed in. Errors are thrown, so an empty list really
  // means that nothing was found.
  const offers = async (who: Person | null, overrides: Record<string, unknown> = {}) => {
    const location = { p_lat: SOWETO.lat, p_lon: SOWETO.lon, p_radius_km: 10 };
    const db = who?.client ?? backend.guest();
    const { data, error } = await db.rpc('market_offers', { ...location, ...overrides });
    if (error) throw error;
    return data as { user_id: string; distance_km: number | null; clients: number; id: string }[];
  };

  test('finds offers by tab and radius, with the number of rated clients', async () => {
    // Not counted as a client: a completed booking without an effect on trust may be fake.
    await backend.insert('service_bookings', {
      client_id: admin.id,
      provider_id: provider.id,
      status: 'completed',
    });
    const [offer] = await offers(stranger, { p_tab: 'Event Logistics' });
    // Both accounts are at the same point, but the distance is given as 5 km: the answer is coarse
    // and doesn't reveal that somebody is next door. The two clients come from bookings in earlier
    // tests, so changing those can change this number.
    expect(offer).toMatchObject({ user_id: provider.id, distance_km: 5, clients: 2 });
    expect(await offers(stranger, { p_tab: 'Moving Help' })).toEqual([]);
    // 0.2 degrees of latitude are about 22 km, which is outside a radius of 10 km and inside one
    // of 25 km.
    expect(await offers(stranger, { p_lat: SOWETO.lat + 0.2 })).toEqual([]);
    expect(await offers(stranger, { p_lat: SOWETO.lat + 0.2, p_radius_km: 25 })).toHaveLength(1);
    expect(await offers(null)).toMatchObject([{ distance_km: null }]);
    // After searches from too many positions, the response contains no distances.
    for (let step = 0; step < 10; step++) await offers(stranger, { p_lat: SOWETO.lat + 1 + step });
    // Latitude 0 is about 2,900 km away, so a radius of 5 km would normally find nothing. The
    // offer is returned all the same: once distances are withheld, the radius must stop filtering
    // too, because an empty list would still tell where the provider isn't.
    expect(await offers(stranger, { p_lat: 0, p_radius_km: 5 })).toMatchObject([{ distance_km: null }]);
  });

  // Each row has a name, the SQL that hides the provider and the columns that undo it. For the
  // minor, 6000 days are about 16.4 years and 9999 days about 27.4.
  test.each<[string, string, string]>([
    ['hides', `update profiles set is_discoverable = false where id = $1`, 'is_discoverable = true'],
    [
      'is in ghost mode',
      `update profiles set identity_mode = 'ghost' where id = $1`,
      `identity_mode = 'public'`,
    ],
    ['has deleted the account', `update profiles set deleted_at = now() where id = $1`, 'deleted_at = null'],
    [
      'is a minor',
      `update profiles set birth_date = current_date - 6000 where id = $1`,
      'birth_date = current_date - 9999, is_discoverable = true',
    ],
  ])('hides offers and gigs of a user who %s', async (_, hide, back) => {
    const gig = await backend.insert('gig_posts', { user_id: provider.id, title: 'Carry' });
    const countVisible = async () => [
      (await offers(client)).length,
      (await client.client.rpc('market_gigs')).data.filter(({ id }: { id: string }) => id === gig).length,
    ];
    // Checks first that both are visible, so that the zeros below are the effect of the change and
    // not of missing data.
    expect(await countVisible()).toEqual([1, 1]);
    await backend.sql(hide, [provider.id]);
    expect(await countVisible()).toEqual([0, 0]);
    // Being hidden from the lists isn't enough, because somebody may still know the ids from an
    // earlier list. Booking and taking the gig must be refused as well.
    expect(errorMessage(await insertBooking(client))).toContain('not available');
    expect(
      errorMessage(await client.client.rpc('accept_gig', { p_gig_id: gig, p_worker_id: client.id })),
    ).toContain('not open to you');
    // Visibility comes back with the profile, so hiding must not delete the offer or the gig.
    await backend.sql(`update profiles set ${back} where id = $1`, [provider.id]);
    expect(await countVisible()).toEqual([1, 1]);
    await backend.sql('delete from gig_posts');
  });

  test('rejects bookings of closed or foreign offers, or across a block', async () => {
    // The offer belongs to the provider, but the booking names the stranger. Both must fit
    // together, or somebody could be booked for work they never offered.
    expect(errorMessage(await insertBooking(client, { provider_id: stranger.id }))).toContain(
      'not available',
    );
    // The provider is the one who blocks, and the stranger is the one who is refused. Nothing
    // below removes this block, so the stranger stays unable to book this provider.
    await provider.client.from('user_blocks').insert({ blocker_id: provider.id, blocked_id: stranger.id });
    expect(errorMessage(await insertBooking(stranger))).toContain('not possible with this person');
    expect(await offers(stranger)).toEqual([]);
    // The provider closes the offer through their own account, and it is opened again at the end
    // because later tests need it.
    await provider.client.from('service_nodes').update({ available: false }).eq('id', node);
    expect(errorMessage(await insertBooking(client))).toContain('not available');
    expect(await offers(client)).toEqual([]);
    await provider.client.from('service_nodes').update({ available: true }).eq('id', node);
  });

  test('rejects minors, negative amounts and values that are too large', async () => {
    const gig = await backend.insert('gig_posts', { user_id: provider.id, title: 'Carry' });
    // These queries are sent when they are awaited, so Promise.all starts them together. They
    // cover the four ways into the marketplace: offering a service, posting a gig, booking, and
    // taking a gig.
    const attempts = [
      child.client.from('service_nodes').insert({ user_id: child.id, available: true }),
      child.client.from('gig_posts').insert({ user_id: child.id, title: 'Carry' }),
      insertBooking(child),
      child.client.rpc('accept_gig', { p_gig_id: gig, p_worker_id: child.id }),
    ];
    for (const response of await Promise.all(attempts))
      expect(errorMessage(response)).toContain('18 and over');
    // 23514 is a violated check constraint. The limits therefore belong to the tables and hold for
    // direct writes too, without help from a function or the app.
    const invalidRequests = [
      client.client.from('service_nodes').insert({ user_id: client.id, price_min: -1 }),
      client.client.from('service_nodes').insert({ user_id: client.id, price_max: 1e12 }),
      client.client.from('gig_posts').insert({ user_id: client.id, title: 'Carry', pay_rands: -1 }),
    ];
    for (const { error } of await Promise.all(invalidRequests))
      expect(error).toMatchObject({ code: '23514' });
    // The service type can't be free text, because offers can't be reported for it.
    const words = { service_type: 'Thandi, 082 555 0101', price_min: 1, price_max: 1, available: true };
    await stranger.client
      .from('service_nodes')
      .insert({ user_id: stranger.id, ...words })
      .throwOnError();
    // Searches the whole answer as text, so the words can't slip through in any of its columns.
    // The test accepts an offer without them as well as no offer at all.
    expect(JSON.stringify(await offers(client))).not.toContain('Thandi');
    await backend.sql('delete from service_nodes where user_id = $1', [stranger.id]);
    await backend.sql('delete from gig_posts');
  });

  test("clients can't set a date that keeps them on top", async () => {
    const created_at = '2400-01-01T00:00:00+00:00';
    const forgedRow = { user_id: stranger.id, created_at };
    // Covers both ways to set a date, inserting a new row and updating an existing one. The writes
    // succeed, but the date that is sent must be replaced.
    const rows = await Promise.all([
      stranger.client.from('service_nodes').insert(forgedRow).select('created_at').single(),
      stranger.client
        .from('gig_posts')
        .insert({ ...forgedRow, title: 'Carry' })
        .select('created_at')
        .single(),
      provider.client
        .from('service_nodes')
        .update({ created_at })
        .eq('id', node)
        .select('created_at')
        .single(),
    ]);
    // The extra minute allows for a small difference between the clocks of the test and the
    // database.
    for (const { data } of rows) expect(Date.parse(data!.created_at)).toBeLessThan(Date.now() + 60_000);
    await backend.sql('delete from gig_posts');
  });

  test('shows the posting date of a gig for "tomorrow"', async () => {
    const gig = await backend.insert('gig_posts', {
      user_id: client.id,
      title: 'Two fridges',
      description: 'One floor up',
      category: 'moving',
      time_window: 'Tomorrow 8:00',
    });
    await admin.client.rpc('accept_gig', { p_gig_id: gig, p_worker_id: admin.id }).throwOnError();
    const [{ body }] = await backend.sql(
      'select body from notifications where recipient_id = $1 and subject_id = $2',
      [admin.id, gig],
    );
    // The word "tomorrow" makes sense just together with the day on which it was written, so the
    // date follows the time window.
    expect(body).toMatch(/^Two fridges · Tomorrow 8:00 · posted on \w{3}, \d\d \w{3} · One floor up$/);
    await backend.sql('delete from gig_posts');
  });

  test('stores a retried gig once and lets only its poster close it', async () => {
    // 18 repetitions of 32 characters without the last space make 575 characters. The worker's
    // notification must contain all of it and the words after the line break, which becomes a
    // space.
    const stairs = 'Up the stairs, down the stairs. '.repeat(18).trim();
    // The payload names the provider as the owner, but the client sends it. The stored gig must
    // belong to the client, so the signed-in user counts and not the payload.
    const p_payload = {
      id: randomUUID(),
      title: 'Carry',
      description: `${stairs}\nbring gloves`,
      category: 'crew',
      user_id: provider.id,
      active: true,
    };
    const post = () => client.client.rpc('create_gig_post', { p_payload });
    expect((await post()).data).toMatchObject({ user_id: client.id, tab: 'Event Logistics' });
    expect((await post()).error).toBeNull();
    // Newer Postgres versions check RLS first.
    expect(errorMessage(await stranger.client.rpc('create_gig_post', { p_payload }))).toMatch(
      /permission denied|row-level security/,
    );
    const take = (who: Person) =>
      who.client.rpc('accept_gig', { p_gig_id: p_payload.id, p_worker_id: who.id });
    // The poster can't take their own gig.
    expect((await take(client)).error).not.toBeNull();
    // Sets a fixed date, so that the notification below can be compared word for word: 5 January
    // 2026 is a Monday.
    await backend.sql("update gig_posts set created_at = '2026-01-05' where id = $1", [p_payload.id]);
    // Three simultaneous attempts by the same worker must give the same acceptance, and one
    // notification for each side.
    const acceptances = await Promise.all([take(admin), take(admin), take(admin)]);
    expect(new Set(acceptances.map(({ data }) => data.id)).size).toBe(1);
    const told = await backend.sql(
      'select recipient_id, actor_id, title, body from notifications where subject_id = $1 order by type',
      [p_payload.id],
    );
    expect(told).toMatchObject([
      {
        recipient_id: client.id,
        actor_id: admin.id,
        title: '@worker takes your gig',
        // The client also learns that other workers can take the gig.
        body: 'Carry · Write to them about when and where · Others can take it too until you close it',
      },
      {
        recipient_id: admin.id,
        actor_id: client.id,
        title: 'You take the gig of @client',
        body: `Carry · Flexible · posted on Mon, 05 Jan · ${stairs} bring gloves`,
      },
    ]);
    // A worker who requests deletion and then keeps the account can take the gig again, without a
    // notification that they left.
    const leaves = (at: string) =>
      backend.sql(`update profiles set deleted_at = ${at} where id = $1`, [admin.id]);
    // Reads just the newest notification of the client, which must follow each step: first that
    // the worker is off, then that the gig is taken again.
    const last = async () =>
      (
        await backend.sql(
          'select type from notifications where recipient_id = $1 order by created_at desc limit 1',
          [client.id],
        )
      )[0].type;
    await leaves('now()');
    expect(await last()).toBe('gig_off');
    await leaves('null');
    await take(admin);
    expect(await last()).toBe('gig_taken');
    // The notification can't be sent again later.
    await backend.sql('delete from notifications where subject_id = $1', [p_payload.id]);
    // The acceptance is now a day old and its notification is gone. Asking for the notification
    // again must send nothing, or a worker could ring the client whenever they like by deleting
    // and repeating it.
    await backend.sql(`update gig_acceptances set created_at = now() - interval '1 day'`);
    const ringing = { p_type: 'gig_taken', p_subject_id: p_payload.id };
    expect((await admin.client.rpc('send_notification', ringing)).data).toBe(0);

    const gigs = async (who: Person) => (await who.client.rpc('market_gigs')).data;
    // The poster sees who took the gig. The worker just learns that they have taken it themselves,
    // and others can't read the acceptances at all.
    expect(await gigs(client)).toMatchObject([{ takers: [{ id: admin.id, username: 'worker' }] }]);
    expect(await gigs(admin)).toMatchObject([{ takers: null, is_accepted: true }]);
    expect((await stranger.client.from('gig_acceptances').select('worker_id')).data).toEqual([]);

    // A taken gig can't be changed, because the worker agreed to the original pay.
    const change = { pay_rands: 5, active: true };
    const changed = await client.client.from('gig_posts').update(change).eq('id', p_payload.id);
    expect(errorMessage(changed)).toContain('somebody has taken this gig');
    // Sending the original gig again still works, because it changes nothing. A late retry must
    // not fail just because somebody was quick to take the gig.
    expect((await post()).error).toBeNull();
    const close = (who: Person) =>
      who.client.from('gig_posts').update({ active: false }).eq('id', p_payload.id).select('id');
    // The worker's attempt matches no row and gives an empty list, not an error. After the poster
    // closes the gig, it also leaves the list of the worker who took it.
    expect((await close(admin)).data).toEqual([]);
    expect((await close(client)).data).toHaveLength(1);
    expect(await gigs(admin)).toEqual([]);
    expect(errorMessage(await take(provider))).toContain('not open to you');
  });

  test('removes a reported gig and notifies the workers who took it', async () => {
    const gig = await backend.insert('gig_posts', {
      user_id: client.id,
      title: 'Easy money',
      description: 'Send R200 first',
    });
    const take = (who: Person) => who.client.rpc('accept_gig', { p_gig_id: gig, p_worker_id: who.id });
    // The stranger has to take the gig before it is closed, because this is what lets them read
    // and report it afterwards.
    expect((await take(stranger)).error).toBeNull();
    // A closed gig is still readable for users who took it.
    await client.client.from('gig_posts').update({ active: false }).eq('id', gig).throwOnError();
    const complainAs = (who: Person) =>
      who.client
        .from('reports')
        .insert({ reporter_id: who.id, target_id: gig, target_type: 'gig', reason: 'Other' });
    // The provider never took the gig, so after closing it doesn't exist for them and they can't
    // report it.
    expect(errorMessage(await complainAs(provider))).toContain('no longer here');
    expect((await complainAs(stranger)).error).toBeNull();
    const [queueRow] = (await admin.client.rpc('get_moderation_queue')).data;
    // The label contains the description, so that a moderator can see what the report is about
    // directly in the queue.
    expect(queueRow).toMatchObject({
      content_type: 'gig',
      label: expect.stringContaining('Send R200 first'),
    });
    const decision = { p_type: 'gig', p_id: gig, p_action: 'remove' };
    expect((await admin.client.rpc('moderate_content', decision)).data).toBe(true);

    // The poster can still set the gig to active without an error, but this must not undo the
    // moderator's decision: it stays out of the list and can't be taken.
    await client.client.from('gig_posts').update({ active: true }).eq('id', gig).throwOnError();
    expect((await admin.client.rpc('market_gigs')).data).toEqual([]);
    expect(errorMessage(await take(admin))).toContain('not open to you');
    // The notification for taking a gig starts with its title too. A single row therefore also
    // shows that no older notification with the reported description is left for the worker.
    const told = await backend.sql(
      `select recipient_id, body from notifications where recipient_id = $1 and body like 'Easy money%'`,
      [stranger.id],
    );
    expect(told).toEqual([
      {
        recipient_id: stranger.id,
        body: "Easy money · A moderator took it down. If it isn't done yet, it is off",
      },
    ]);
  });
});
