/*
 * Tests the rules for businesses, scores, coins, diamonds and payments on a running backend,
 * mostly as several users who try the same thing. Requests go through the client of a person,
 * while the setup and many checks use SQL directly. The people, the business and the event made in
 * beforeAll are shared, and balances persist from test to test, so tests either set the balance
 * they need or create new people. Many cases send a request several times at once and expect a
 * single effect.
 */
import { randomUUID } from 'node:crypto';
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { waitUntil } from '../../src/core/backend/testing';
import { LevelManager } from '../../src/data/progress/levelManager';
import { errorMessage } from './helpers';

type Db = Person['client'];

let backend: TestBackend;
let trader: Person;
let client: Person;
let provider: Person;
let stranger: Person;
let admin: Person;
let business: string;
let campaign: string;
let node: string;
let event: string;

/**
 * Reads the whole stored row with SQL, independent of what the person's own client may see.
 * Numeric columns such as vibe_score arrive as text, hence the comparisons with strings like
 * '0.00000000'.
 */
const profile = async (who: Person) =>
  (await backend.sql('select * from profiles where id = $1', [who.id]))[0];
const succeeded = (responses: { error: unknown }[]) => responses.filter(({ error }) => !error);

beforeAll(async () => {
  backend = await startBackend();
  [trader, client, provider, stranger, admin] = await backend.people(
    'trader',
    'client',
    'provider',
    'stranger',
    'admin',
  );
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  business = await backend.insert('business_profiles', { user_id: trader.id, business_name: 'Braai & Co' });
  // The stranger owns a business too, so a refusal below is about this particular business and not
  // about having none.
  await backend.insert('business_profiles', { user_id: stranger.id, business_name: 'Elsewhere' });
  campaign = await backend.insert('ad_campaigns', {
    business_id: business,
    name: 'Launch',
    status: 'active',
  });
  // The node and the event both belong to the provider, which makes the provider the allowed role
  // for the node and the host in the gift case.
  node = await backend.insert('service_nodes', {
    user_id: provider.id,
    service_type: 'DJ',
    price_min: 100,
    price_max: 251,
    available: true,
  });
  event = await backend.insert('events', { author_id: provider.id, title: 'Set', category: 'music' });
}, 60_000);
afterAll(() => backend?.stop());

describe('permissions', () => {
  const roles = ['guest', 'stranger', 'trader', 'provider', 'admin'] as const;
  const as = (who: (typeof roles)[number]): Db =>
    who === 'guest' ? backend.guest() : { stranger, trader, provider, admin }[who].client;

  // Each entry holds the table to watch, a title, the roles that may do it and the write itself.
  // An empty list of roles means that no signed-in user may do it, not even the admin. The writes
  // are functions because the ids they use are first set in beforeAll, after this list has been
  // built.
  const attempts: [string, string, string[], (db: Db, n: number) => PromiseLike<unknown>][] = [
    [
      'business_profiles',
      'rename a business',
      ['trader'],
      (db) => db.from('business_profiles').update({ tagline: 'x' }).eq('id', business),
    ],
    [
      'business_page_blocks',
      'add a block',
      ['trader'],
      (db) => db.from('business_page_blocks').insert({ business_id: business, block_type: 'hero' }),
    ],
    [
      'ad_campaigns',
      'edit a campaign',
      ['trader'],
      (db) => db.from('ad_campaigns').update({ headline: 'x' }).eq('id', campaign),
    ],
    [
      'ad_campaigns',
      'start a campaign',
      ['trader'],
      (db) => db.rpc('create_campaign', { p_payload: { business_id: business, name: 'More' } }),
    ],
    [
      'business_partnerships',
      'ask for a partnership',
      ['trader'],
      (db) =>
        db.from('business_partnerships').insert({ business_id: business, partner_id: 'ecosystem-partner' }),
    ],
    [
      'surveys',
      "ask in a business's name",
      ['trader'],
      async (db) =>
        db.from('surveys').insert({
          question: 'Hungry?',
          options: ['Yes', 'No'],
          business_id: business,
          author_id: (await db.rpc('my_profile').select('id').maybeSingle()).data?.id,
        }),
    ],
    [
      'contextual_ads',
      'sell a card of the feed',
      ['admin'],
      (db) => db.from('contextual_ads').insert({ headline: 'x' }),
    ],
    [
      'gift_registry',
      'change a price',
      ['admin'],
      (db) => db.from('gift_registry').update({ coin_cost: 1 }).eq('tier', 'legend'),
    ],
    [
      'global_economy_params',
      'change the rate',
      ['admin'],
      (db) => db.from('global_economy_params').update({ vibe_tax_rate: 0.1 }).eq('id', 1),
    ],
    [
      'service_nodes',
      "change a provider's price",
      ['provider'],
      (db) => db.from('service_nodes').update({ distance_km: 1 }).eq('id', node),
    ],
    [
      'ad_tokens',
      'boost for free',
      [],
      (db) =>
        db.from('ad_tokens').insert({
          user_id: stranger.id,
          gift_id: 'crown',
          reach: 'national',
          radius_km: 1,
          audience_cap: 1,
          expires_at: '2030-01-01',
        }),
    ],
    [
      'coin_ledger',
      'print coins',
      [],
      (db) => db.from('coin_ledger').insert({ user_id: stranger.id, amount: 100 }),
    ],
    [
      'diamond_ledger',
      'print diamonds',
      [],
      (db) => db.from('diamond_ledger').insert({ user_id: stranger.id, amount: 100 }),
    ],
    [
      'wallet_transactions',
      'write the wallet',
      [],
      (db) =>
        db
          .from('wallet_transactions')
          .insert({ user_id: stranger.id, amount: 1, direction: 'credit', reason: 'x' }),
    ],
    [
      'cashout_requests',
      'file a cash-out',
      [],
      (db) =>
        db.from('cashout_requests').insert({ user_id: stranger.id, diamond_amount: 100, fiat_amount: 900 }),
    ],
  ];

  // The responses aren't read, since an update that finds no permitted row can come back without
  // an error. What decides is whether the fingerprint of the table changes.
  test.each(attempts)('%s: %s', async (table, _, allowed, attempt) => {
    for (const who of roles.filter((name) => !allowed.includes(name))) {
      // Taken again for each role, so a change is blamed on the role that caused it.
      const before = await backend.fingerprint(table);
      await attempt(as(who), 1);
      expect([who, await backend.fingerprint(table)]).toEqual([who, before]);
    }
    // The same write succeeds with permission, so the refusals above aren't caused by invalid data.
    const before = await backend.fingerprint(table);
    // Uses the first allowed role, or the service client where no role is allowed.
    await attempt(allowed.length ? as(allowed[0] as 'trader') : await backend.service(), 2);
    expect(await backend.fingerprint(table)).not.toBe(before);
  });

  test("users can't change their own score, XP, coins or money", async () => {
    const before = await profile(stranger);
    const { error } = await stranger.client
      .from('profiles')
      .update({
        vibe_score: 9999,
        xp: 9999,
        vibe_coins: 9999,
        wallet_balance: 9999,
        badges: ['x'],
        social_integrity_score: 100,
        bio: 'hi',
      })
      .eq('id', stranger.id);
    // The request as a whole succeeds: the protected columns keep their values while bio, sent in
    // the same update, is saved.
    expect(error).toBeNull();
    expect(await profile(stranger)).toEqual({ ...before, bio: 'hi', updated_at: expect.anything() });
  });

  // The arguments are functions for the same reason as the writes above: the people don't exist
  // yet when the cases are listed.
  test.each([
    ['create_business_profile', () => ({ p_user_id: provider.id, p_name: 'x' })],
    ['recompute_vibe_score', () => ({ p_user_id: provider.id })],
    ['check_milestones', () => ({ p_user_id: provider.id })],
    ['increment_profile_score', () => ({ uid: provider.id, amount: 8 })],
    ['add_xp', () => ({ p_user_id: provider.id, p_action: 'EVENT_POST' })],
    ['add_xp', () => ({ p_user_id: provider.id, p_action: 'BOOKING_COMPLETE' })],
    ['increment_wallet_balance', () => ({ user_id: provider.id, amount: 176 })],
    [
      'update_sis_score',
      () => ({ user_id: provider.id, check_in_reliable: true, cargo_intact: true, social_positive: true }),
    ],
    ['accept_gig', () => ({ p_gig_id: randomUUID(), p_worker_id: provider.id })],
    [
      'process_gift',
      () => ({
        p_id: randomUUID(),
        p_sender_id: provider.id,
        p_host_id: stranger.id,
        p_event_id: event,
        p_gift_id: randomUUID(),
        p_price: 10,
      }),
    ],
  ])('%s refuses to act for another user', async (name, args) => {
    // The follower gives the provider's stats something that a recalculation could pick up. It's
    // inserted ahead of the snapshot, so that the comparison covers the refused calls alone. From
    // the second case on the row already exists, and the response isn't checked.
    await stranger.client.from('follows').insert({ follower_id: stranger.id, following_id: provider.id });
    const before = await profile(provider);
    expect(errorMessage(await stranger.client.rpc(name, args()))).toContain('permission denied');
    expect(errorMessage(await backend.guest().rpc(name, args()))).toContain('permission denied');
    expect(await profile(provider)).toEqual(before);
  });
});

describe('rewards', () => {
  test('are paid once per action, even for repeated concurrent requests', async () => {
    const fan = await backend.person('fan');
    // Sends three requests without waiting in between, so they compete for the same reward.
    const callThreeTimes = (name: string, args: object) =>
      Promise.all([1, 2, 3].map(() => fan.client.rpc(name, args)));
    const score = { uid: fan.id, amount: 8 };

    // Claims each reward before the action has happened. None may be paid, as the next check
    // shows.
    for (const [name, args] of [
      ['award_coins', { p_action: 'checkin' }],
      ['mint_equity', { p_action: 'PHYSICAL_CHECKIN' }],
      ['add_xp', { p_user_id: fan.id, p_action: 'CHECK_IN' }],
      ['increment_profile_score', score],
    ] as const)
      await fan.client.rpc(name, args);
    expect(await profile(fan)).toMatchObject({ vibe_coins: 0, xp: 0, vibe_score: '0.00000000' });

    await fan.client.from('live_checkins').insert({ event_id: event, user_id: fan.id });
    const coins = await callThreeTimes('award_coins', { p_action: 'checkin' });
    // One request is paid and the other two get 0. For a user without coins the returned number
    // equals the reward of 30.
    expect(coins.map(({ data }) => data).sort()).toEqual([0, 0, 30]);
    const minted = await callThreeTimes('mint_equity', { p_action: 'PHYSICAL_CHECKIN' });
    expect(minted.map(({ data }) => data.minted).sort()).toEqual([0, 0, 5]);
    await callThreeTimes('add_xp', { p_user_id: fan.id, p_action: 'CHECK_IN' });
    await callThreeTimes('increment_profile_score', score);
    // The score for this Touch Down has already been claimed, so asking again with a larger amount
    // must add nothing.
    await fan.client.rpc('increment_profile_score', { ...score, amount: 5000 });

    // Deleting and repeating a Touch Down isn't rewarded twice.
    await fan.client.from('live_checkins').delete().eq('user_id', fan.id);
    await fan.client.from('live_checkins').insert({ event_id: event, user_id: fan.id });
    await callThreeTimes('award_coins', { p_action: 'checkin' });
    await callThreeTimes('mint_equity', { p_action: 'PHYSICAL_CHECKIN' });
    await callThreeTimes('add_xp', { p_user_id: fan.id, p_action: 'CHECK_IN' });
    await callThreeTimes('increment_profile_score', score);
    // The coins and XP are those of one Touch Down. The score is 5 from mint_equity plus 8, so 13.
    // Once recalculated, the visit itself counts as well: 300 × ln 2 = 207.94, and with 13 that
    // rounds to 221.
    const { vibe_coins, xp, vibe_score } = await profile(fan);
    expect({ vibe_coins, xp }).toEqual({ vibe_coins: 30, xp: 50 });
    // Sum of the rewards, or the recalculated score if the jobs have run in the meantime.
    expect(['13.00000000', '221.00000000']).toContain(vibe_score);
  });

  test('level, title and badges follow the stats', async () => {
    const host = await backend.person('host');
    // The event comes first, because the XP for 'EVENT_POST' is paid for an event that exists.
    await backend.insert('events', { author_id: host.id, title: 'First' });
    const reward = await host.client.rpc('add_xp', { p_user_id: host.id, p_action: 'EVENT_POST' });
    expect(reward.data).toEqual({ xp: 100, level: 2, leveledUp: true });
    const notices = await backend.sql('select type, title from notifications where recipient_id = $1', [
      host.id,
    ]);
    expect(notices).toEqual([{ type: 'level_up', title: 'Reached Level 2!' }]);
    // Pairs of values on both sides of 50, 200 and 400, plus the start and a very large number, so
    // a limit that is off by one shows up.
    const points = [0, 49, 50, 199, 200, 399, 400, 1_000_000];
    const levels = await backend.sql('select app.level_for_xp(xp) as level from unnest($1::integer[]) xp', [
      points,
    ]);
    // The SQL function and the TypeScript one must agree at each point. calculateLevel is passed
    // without its class, so it must not rely on "this".
    expect(levels.map(({ level }) => level)).toEqual(points.map(LevelManager.calculateLevel));

    await backend.sql('update profiles set vibe_coins = 80, current_streak = 7 where id = $1', [host.id]);
    // Adds a picture to the gallery and claims the reward. The answer is the new balance when
    // something is paid, and 0 when nothing is.
    const show = async (url: string) => {
      await backend.insert('event_gallery', { event_id: event, user_id: host.id, url });
      return (await host.client.rpc('award_coins', { p_action: 'gallery_post' })).data;
    };
    const stored = { bucket_id: 'event-media', owner_id: host.id };
    // Only 1.jpg gets a stored file. A foreign address and the user's own 2.jpg, which was never
    // uploaded, therefore earn nothing.
    await backend.insert('storage.objects', { ...stored, name: `${host.folder}/1.jpg` });
    expect(await show('https://x.za/1.jpg')).toBe(0);
    expect(await show(host.file('2.jpg'))).toBe(0);
    // The balance was set to 80, and the picture adds 50.
    expect(await show(host.file('1.jpg'))).toBe(130);
    expect((await profile(host)).reputation_status).toBe('Local Regular');

    // One event gives 180 × ln(1 + 1) = 124.77, rounded to 125.
    expect((await host.client.rpc('recompute_vibe_score', { p_user_id: host.id })).data).toBe(125);
    const save = async (p_badges: string[]) => (await host.client.rpc('save_badges', { p_badges })).data;
    // The list isn't saved as sent. Badges that aren't earned are dropped, and an earned one that
    // wasn't sent is added at the front.
    expect(await save(['first_yolv', 'social_elite', 'yolv_master'])).toEqual(['loyal_raroz', 'first_yolv']);
    // With these four the host has five events, after which 'yolv_master' is accepted as well.
    for (let more = 0; more < 4; more += 1)
      await backend.insert('events', { author_id: host.id, title: 'More' });
    expect(await save(['yolv_master', 'first_yolv'])).toEqual(['loyal_raroz', 'yolv_master', 'first_yolv']);
    // A name that is no badge makes the whole request fail, so no data comes back.
    expect(await save(['<b>'])).toBeNull();
  });

  test('recalculating the score keeps credited and burnt points', async () => {
    const maker = await backend.person('maker');
    await backend.insert('events', { author_id: maker.id, title: 'First' });
    const recompute = async () =>
      (await maker.client.rpc('recompute_vibe_score', { p_user_id: maker.id })).data;
    // The score from the single event, before any points are credited or burnt.
    const formula = await recompute();
    const { data } = await maker.client.rpc('mint_equity', { p_action: 'EVENT_HOSTING' });
    expect(data.minted).toBe(12.5);
    // A booking credit of 900 written straight to the wallet. The expected sums below don't
    // contain it, so it must not raise the score.
    await backend.insert('wallet_transactions', {
      user_id: maker.id,
      amount: 900,
      direction: 'credit',
      reason: 'booking_complete',
    });
    await maker.client.rpc('burn_equity', { p_amount: 100.5 });
    // The halves cancel out: 12.5 - 100.5 is -88, the same as 12 - 100. With a formula value of
    // 125 the result is 37.
    expect(await recompute()).toBe(formula + 12 - 100);
    expect((await profile(maker)).vibe_score).toBe(`${formula + 12 - 100}.00000000`);
  });

  test('recalculates a score once within a minute after follower changes', async () => {
    const [star, ...fans] = await Promise.all(
      ['star', 'fan_a', 'fan_b', 'fan_c', 'fan_d'].map((name) => backend.person(`counted_${name}`)),
    );
    // Reads the queue of scores waiting to be recalculated. An empty result means that no follower
    // change is pending for this user.
    const notes = () => backend.sql('select due from app.score_update_queue where user_id = $1', [star.id]);
    // The select takes a lock on the row, so it returns after a recalculation in progress has been
    // committed, with the new score.
    const score = async () => {
      await backend.runJobs();
      // Waits for a recalculation that the server has already started.
      const [row] = await backend.sql('select vibe_score from profiles where id = $1 for update', [star.id]);
      return Number(row.vibe_score);
    };
    // Expects a single entry however many followers changed, then sets its due time back by a
    // minute instead of waiting for it.
    const aMinuteLater = async () => {
      expect(await notes()).toHaveLength(1);
      await backend.sql(`update app.score_update_queue set due = due - interval '1 minute'`);
      return score();
    };
    // The expected score from followers alone: 4 give 451, 2 give 308 and 1 gives 194.
    const of = (followers: number) => Math.round(280 * Math.log(1 + followers));
    const followArgs = (fan: Person) => ({ p_follower_id: fan.id, p_following_id: star.id });

    await Promise.all(fans.map((fan) => fan.client.rpc('follow_user', followArgs(fan))));
    // The four follows are queued but not due yet, so running the jobs leaves the score at 0.
    expect(await score()).toBe(0);
    expect(await aMinuteLater()).toBe(of(4));
    // Following again changes nothing, so it must not queue another recalculation.
    await fans[0].client.rpc('follow_user', followArgs(fans[0]));
    expect(await notes()).toEqual([]);

    await fans[0].client.rpc('unfollow_user', followArgs(fans[0]));
    // The unfollow waits in the queue in the same way, and the score still counts four followers.
    expect(await score()).toBe(of(4));
    // Blocking a follower removes the follow. Together with the unfollow two of four remain, and
    // both changes share one queue entry.
    await star.client.from('user_blocks').insert({ blocker_id: star.id, blocked_id: fans[1].id });
    expect(await aMinuteLater()).toBe(of(2));
    // A blocked user's attempt to follow and a block between strangers don't change the score.
    await fans[1].client.rpc('follow_user', followArgs(fans[1]));
    await fans[0].client.from('user_blocks').insert({ blocker_id: fans[0].id, blocked_id: star.id });
    expect(await notes()).toEqual([]);

    // The erased account was one of the two remaining followers, so one is left.
    await backend.sql('select erase_account($1)', [fans[2].id]);
    expect(await aMinuteLater()).toBe(of(1));
  });

  describe('rewards require lasting activity', () => {
    // Brings the person's stats up to date before reading them. It runs the jobs until no due
    // entry for the person is left, since a single run may meet a recalculation that is still
    // going on.
    const readStats = async (who: Person) => {
      // The server may be recalculating the score from older data at this moment.
      const dueUpdates = 'select from app.score_update_queue where user_id = $1 and due <= now()';
      await waitUntil(async () => {
        await backend.runJobs();
        return !(await backend.sql(dueUpdates, [who.id])).length;
      });
      const { vibe_score, vibe_coins, xp } = await profile(who);
      // Coins minted after the last recalculation add a fraction.
      return { score: Math.round(Number(vibe_score)), coins: vibe_coins, xp };
    };
    // Takes the date from the database, so the events below fall on the day that its own functions
    // regard as today.
    const today = () => backend.sql('select app.today()::text as day').then(([{ day }]) => day);

    test('are taken back for deleted events', async () => {
      const poster = await backend.person('poster');
      // Posts an event as the user and claims both rewards for it, then returns its id for the
      // deletions below.
      const post = async () => {
        const row = { author_id: poster.id, title: 'Soon gone' };
        const { data } = await poster.client.from('events').insert(row).select('id').single();
        await poster.client.rpc('mint_equity', { p_action: 'EVENT_HOSTING' });
        await poster.client.rpc('add_xp', { p_user_id: poster.id, p_action: 'EVENT_POST' });
        return data!.id as string;
      };
      // The posts are awaited one by one, so each claim is made for the event just created.
      const eventIds = [await post(), await post(), await post(), await post()];
      // Four events give 180 × ln 5 = 289.7, plus four times 12.5 from mint_equity, together 340.
      // The XP is four times 100.
      expect(await readStats(poster)).toEqual({
        score: Math.round(180 * Math.log(5) + 50),
        coins: 0,
        xp: 400,
      });
      // Two events are deleted by status and a third by removing its row. Both ways must cost the
      // reward.
      await poster.client.from('events').update({ status: 'deleted' }).in('id', eventIds.slice(0, 2));
      await poster.client.from('events').delete().eq('id', eventIds[2]);
      // What a single event is worth: 124.77 + 12.5 rounds to 137, with 100 XP.
      const one = { score: Math.round(180 * Math.log(2) + 12.5), coins: 0, xp: 100 };
      expect(await readStats(poster)).toEqual(one);

      // The deletion request cancels the events, and keeping the account restores them.
      await poster.client.rpc('request_deletion', { p_user_id: poster.id });
      // With the last event cancelled too, nothing is left that justifies a score or XP.
      expect(await readStats(poster)).toEqual({ score: 0, coins: 0, xp: 0 });
      await poster.client.rpc('keep_account', { p_user_id: poster.id });
      expect(await readStats(poster)).toEqual(one);
    });

    test('are taken back for deleted requests, even after spending the coins', async () => {
      const requester = await backend.person('asker');
      // Posts a request at the given event and claims the coins for it. The result is the new
      // balance, or 0 if nothing was paid.
      const createRequest = async (event_id: string) => {
        await requester.client
          .from('pulse_requests')
          .insert({ event_id, user_id: requester.id, content: 'Louder!' });
        return (await requester.client.rpc('award_coins', { p_action: 'pulse_post' })).data;
      };
      const takeBack = () => requester.client.from('pulse_requests').delete().eq('event_id', event);
      // The second request at the same event earns nothing.
      expect([await createRequest(event), await createRequest(event)]).toEqual([20, 0]);
      await takeBack();
      await createRequest(event);
      // Deleting the requests and posting again ends at 20, not 40, so the reward is held once.
      expect((await readStats(requester)).coins).toBe(20);
      await takeBack();
      // Acts as if 15 of the 20 coins had been spent. Taking back the full 20 then leaves 5 - 20 =
      // -15.
      await backend.sql('update profiles set vibe_coins = 5 where id = $1', [requester.id]);
      expect((await readStats(requester)).coins).toBe(-15);
      // The new reward is set against the debt first: -15 + 20 = 5.
      expect(await createRequest(event)).toBe(5);
    });

    test('are paid for at most three Touch Downs a night', async () => {
      const sofa = await backend.person('sofa');
      // Five places in one night, each with a Touch Down and both claims made directly after it.
      for (let n = 0; n < 5; n += 1) {
        const eventId = await backend.insert('events', {
          author_id: provider.id,
          title: `Place ${n}`,
          event_date: await today(),
        });
        await sofa.client.from('live_checkins').insert({ event_id: eventId, user_id: sofa.id });
        await sofa.client.rpc('increment_profile_score', { uid: sofa.id, amount: 8 });
        await sofa.client.rpc('award_coins', { p_action: 'checkin' });
      }
      await sofa.client.rpc('recompute_vibe_score', { p_user_id: sofa.id });
      // Three of the five count: 300 × ln(1 + 3) = 415.9 plus 3 × 8 gives 440, and 3 × 30 gives 90
      // coins.
      expect(await readStats(sofa)).toEqual({ score: Math.round(300 * Math.log(4) + 24), coins: 90, xp: 0 });
    });

    test("stay for a visit when the host's account is erased", async () => {
      const [host, regular] = await backend.people('host_who_goes', 'regular');
      const night = { author_id: host.id, title: 'Gone', event_date: await today() };
      const event_id = await backend.insert('events', night);
      // The visit counts without an RSVP or ticket scan, because the phone may have been offline at the
      // event.
      await regular.client.from('live_checkins').insert({ event_id, user_id: regular.id });
      const before = await readStats(regular);
      // One visit without claimed points, 300 × ln 2, which rounds to 208.
      expect(before.score).toBe(Math.round(300 * Math.log(2)));
      await backend.sql('select erase_account($1)', [host.id]);
      // The score must be unchanged even though the event was erased along with its host.
      expect(await readStats(regular)).toEqual(before);
    });

    test('stay for a photo when the host deletes the event', async () => {
      const [host, guest] = await backend.people('host_who_deletes', 'photographer');
      const event_id = await backend.insert('events', { author_id: host.id, title: 'Photographed' });
      for (const one of [host, guest]) {
        const url = one.file('crowd.jpg');
        // The name of a stored file is the part of its address after the bucket, so the gallery
        // entry and the storage row refer to the same file.
        const name = url.split('/event-media/')[1];
        await backend.insert('storage.objects', { bucket_id: 'event-media', name, owner_id: one.id });
        await one.client.from('event_gallery').insert({ event_id, url }).throwOnError();
        // Both start without coins, so the returned balance is the reward itself.
        expect((await one.client.rpc('award_coins', { p_action: 'gallery_post' })).data).toBe(50);
      }
      await host.client.rpc('delete_event', { p_event_id: event_id }).throwOnError();
      // Queues both people by hand, so the stats are recalculated even if the deletion itself
      // didn't ask for it.
      const coins = async () => {
        await backend.sql('insert into app.score_update_queue (user_id) values ($1), ($2)', [
          host.id,
          guest.id,
        ]);
        return { host: (await readStats(host)).coins, guest: (await readStats(guest)).coins };
      };
      // The host deleted the event, so the host's own reward is gone. The files are deleted later.
      expect(await coins()).toEqual({ host: 0, guest: 50 });
      // Removes the files too. The guest's reward must not depend on the file being there forever.
      await backend.sql('delete from storage.objects where owner_id = any ($1)', [[host.id, guest.id]]);
      expect(await coins()).toEqual({ host: 0, guest: 50 });
    });

    test('are limited for repeatedly deleted events of a friend', async () => {
      const [friend, guest] = await backend.people('obliging', 'collector');
      const event_date = await today();
      const url = guest.file('again.jpg');
      const name = url.split('/event-media/')[1];
      const file = { bucket_id: 'event-media', name, owner_id: guest.id };
      // Each round repeats the whole cycle: a new event, the same picture uploaded again, all
      // rewards claimed, then event and file deleted. A limit tied to the existing events would
      // start anew in each round.
      for (let n = 0; n < 6; n += 1) {
        const row = { author_id: friend.id, title: `Again ${n}`, event_date };
        const { data } = await friend.client.from('events').insert(row).select('id').single().throwOnError();
        const event_id = data!.id as string;
        await backend.insert('storage.objects', file);
        await guest.client.from('live_checkins').insert({ event_id, user_id: guest.id }).throwOnError();
        await guest.client.from('event_gallery').insert({ event_id, url }).throwOnError();
        await guest.client.rpc('increment_profile_score', { uid: guest.id, amount: 8 });
        for (const p_action of ['checkin', 'gallery_post'])
          await guest.client.rpc('award_coins', { p_action });
        // Odd rounds remove the row directly and even rounds use delete_event, so the limit has to
        // hold for both ways.
        if (n % 2) await friend.client.from('events').delete().eq('id', event_id).throwOnError();
        else await friend.client.rpc('delete_event', { p_event_id: event_id }).throwOnError();
        await backend.sql('delete from storage.objects where owner_id = $1', [guest.id]);
      }
      // Of six rounds three are paid for each action: 90 coins for the Touch Downs and 150 for the
      // pictures.
      expect((await readStats(guest)).coins).toBe(3 * 30 + 3 * 50);
      const [{ paid }] = await backend.sql(
        `select count(*)::integer as paid from app.rewarded_actions where user_id = $1 and balance = 'score' and counts`,
        [guest.id],
      );
      // The same limit applies to the score, read from the recorded rewards that still count.
      expect(paid).toBe(3);
    });

    test('are limited for the same picture at several events', async () => {
      const poster = await backend.person('wallpaper');
      const url = poster.file('same.jpg');
      await backend.insert('storage.objects', {
        bucket_id: 'event-media',
        name: url.split('/event-media/')[1],
        owner_id: poster.id,
      });
      for (let n = 0; n < 5; n += 1) {
        const event_id = await backend.insert('events', { author_id: provider.id, title: `Wall ${n}` });
        // Showing the picture at another event is allowed each time; the limit concerns the reward
        // alone.
        expect((await poster.client.from('event_gallery').insert({ event_id, url })).error).toBeNull();
        await poster.client.rpc('award_coins', { p_action: 'gallery_post' });
      }
      // Three of the five entries are paid, at 50 coins each.
      expect((await readStats(poster)).coins).toBe(150);
    });

    test('are limited for bookings between friends', async () => {
      const [friend, worker] = await backend.people('friend', 'worker');
      const offer = { user_id: worker.id, service_type: 'DJ', price_min: 1, price_max: 1, available: true };
      const service_node_id = await backend.insert('service_nodes', offer);
      for (let n = 0; n < 3; n += 1) {
        const booking = {
          client_id: friend.id,
          provider_id: worker.id,
          service_node_id,
          amount_cents: 100,
        };
        const { data } = await friend.client.from('service_bookings').insert(booking).select('id').single();
        await friend.client.from('service_bookings').update({ status: 'completed' }).eq('id', data!.id);
      }
      // Three bookings between the same two people score like one: 800 × ln(1 + 1) = 554.5,
      // rounded to 555.
      expect(await readStats(worker)).toEqual({ score: Math.round(800 * Math.log(2)), coins: 0, xp: 200 });
    });
  });

  test('burns equity down to zero, but no further', async () => {
    // A score with a fraction, so that the request for 10 misses by half a point and 9.5 burns
    // exactly everything.
    await backend.sql('update profiles set vibe_score = 9.5 where id = $1', [client.id]);
    const burn = (p_amount: number) => client.client.rpc('burn_equity', { p_amount });
    expect(errorMessage(await burn(10))).toBe('Insufficient Voru Score.');
    // A negative amount would add points instead of burning them, so it's refused as invalid.
    expect(errorMessage(await burn(-10))).toContain('invalid input');
    // Each request alone would be covered by the score, but both together aren't. One has to see
    // the other's result.
    expect(succeeded(await Promise.all([burn(9.5), burn(9.5)]))).toHaveLength(1);
    expect((await profile(client)).vibe_score).toBe('0.00000000');
  });
});

describe('coins and diamonds', () => {
  test('spends coins only once and allows simultaneous gifts in both directions', async () => {
    // Sets the price to 250, so a balance of 300 pays for one such gift and not for two.
    const [legend] = await backend.sql(
      `update gift_registry set coin_cost = 250 where tier = 'legend' returning id, coin_cost`,
    );
    const [otherGift] = await backend.sql(`select id, coin_cost from gift_registry where tier = 'other'`);
    const [anna, bheki] = await backend.people('anna', 'bheki');
    const annas = await backend.insert('events', { author_id: anna.id, title: 'Hers' });
    const bhekis = await backend.insert('events', { author_id: bheki.id, title: 'His' });
    for (const who of [anna, bheki]) await backend.insert('coin_ledger', { user_id: who.id, amount: 300 });
    // The fields passed last replace the standard ones, which lets a case send a wrong price or
    // repeat an id.
    const give = (from: Person, to: Person, at: string, gift = legend, giftResponses = {}) =>
      from.client.rpc('process_gift', {
        p_id: randomUUID(),
        p_sender_id: from.id,
        p_host_id: to.id,
        p_event_id: at,
        p_gift_id: gift.id,
        p_price: gift.coin_cost,
        ...giftResponses,
      });

    expect(errorMessage(await give(anna, anna, annas))).toContain('invalid input');
    // The event belongs to someone other than the named recipient. A gift has to go to the host of
    // its event.
    expect(errorMessage(await give(anna, stranger, bhekis))).toContain('invalid input');
    const hidden = await backend.insert('events', { author_id: bheki.id, title: 'Fake', auto_hidden: true });
    expect(errorMessage(await give(anna, bheki, hidden))).toContain('invalid input');
    // The price sent by the client must match the current one, so a sender isn't charged more or
    // less than the price they were shown.
    expect(errorMessage(await give(anna, bheki, bhekis, legend, { p_price: 10 }))).toMatch(
      /costs 250 coins now/,
    );
    // Six requests at once, alternating in direction. Both people are payer and recipient at the
    // same time, which is where locks taken in opposite order would block each other.
    const giftResponses = await Promise.all(
      [1, 2, 3].flatMap(() => [give(anna, bheki, bhekis), give(bheki, anna, annas)]),
    );
    expect(succeeded(giftResponses)).toHaveLength(2);
    // The only error allowed is the lack of coins. A deadlock or another database error would add
    // a third value to the set.
    expect(new Set(giftResponses.map(errorMessage))).toEqual(new Set([undefined, 'INSUFFICIENT_COINS']));
    // 300 - 250 leaves 50 coins, and the recipient of a gift gets half its price, 125 diamonds.
    for (const who of [anna, bheki])
      expect((await who.client.rpc('my_balances')).data).toEqual({ coins: 50, diamonds: 125 });

    // A client retries a gift with the same id after a lost response.
    const p_id = randomUUID();
    const retries = await Promise.all([1, 2, 3].map(() => give(anna, bheki, bhekis, otherGift, { p_id })));
    // All three get the same answer, 50 - 10 = 40, so the repeated request reads like the first
    // one and charges nothing more.
    expect(retries.map(({ data }) => data?.coins_left)).toEqual([40, 40, 40]);
    await backend.sql('update gift_registry set coin_cost = 20 where id = $1', [otherGift.id]);
    // The price has risen to 20, but the repeated request still reports the 10 coins that were
    // paid at the time.
    expect((await give(anna, bheki, bhekis, otherGift, { p_id })).data).toMatchObject({ coins_spent: 10 });
    // An id that is already used answers only the identical request. Another sender or another
    // price is refused.
    for (const attempt of [
      give(bheki, anna, annas, otherGift, { p_id }),
      give(anna, bheki, bhekis, { ...otherGift, coin_cost: 20 }, { p_id }),
    ])
      expect(errorMessage(await attempt)).toContain('permission denied');
    expect((await anna.client.rpc('my_balances')).data).toEqual({ coins: 40, diamonds: 125 });

    // The recipient gets one notification per gift.
    const notifications = await backend.sql(
      `select title, body from notifications where recipient_id = $1 and type = 'gift' order by created_at`,
      [bheki.id],
    );
    // One entry for the gift of 250 and one for the gift of 10. Refused attempts and retries leave
    // none.
    expect(notifications).toEqual([
      { title: 'anna sent you a gift 🎁', body: expect.stringMatching(/ · 125 diamonds · His$/) },
      { title: 'anna sent you a gift 🎁', body: expect.stringMatching(/ · 5 diamonds · His$/) },
    ]);

    // A user with a pending deletion can't receive gifts, which would be erased with the account.
    await bheki.client.rpc('request_deletion', { p_user_id: bheki.id });
    // Sends the current price of 20, so the refusal is due to the pending deletion and not to an
    // outdated price.
    expect(errorMessage(await give(anna, bheki, bhekis, { ...otherGift, coin_cost: 20 }))).toContain(
      'invalid input',
    );
    await bheki.client.rpc('keep_account', { p_user_id: bheki.id });
    await bheki.client.from('user_blocks').insert({ blocker_id: bheki.id, blocked_id: anna.id });
    // This gift still carries the old price of 10, yet the message is about the block, so the
    // block is checked before the price.
    expect(errorMessage(await give(anna, bheki, bhekis, otherGift))).toContain(
      'not possible with this person',
    );
  });

  test('pays out diamonds once and refunds a failed payout once', async () => {
    await backend.insert('diamond_ledger', { user_id: trader.id, amount: 250 });
    // The default id is made anew for each call. Passing one repeats an earlier request.
    const cashOut = (p_diamond_amount: number, p_id = randomUUID(), who = trader) =>
      who.client.rpc('request_cashout', { p_id, p_diamond_amount });
    const diamonds = async () => (await trader.client.rpc('my_balances')).data.diamonds;
    expect(errorMessage(await cashOut(99))).toContain('invalid input');
    // With 250 diamonds, each request for 150 is covered on its own but no two together are, so
    // one of four succeeds.
    const responses = await Promise.all([1, 2, 3, 4].map(() => cashOut(150)));
    expect(succeeded(responses)).toHaveLength(1);
    expect(new Set(responses.map(errorMessage))).toEqual(new Set([undefined, 'INSUFFICIENT_DIAMONDS']));
    expect(await diamonds()).toBe(100);
    const stored = await trader.client.from('cashout_requests').select('diamond_amount, fiat_amount, status');
    // The payout in money is 0.18 per diamond: 150 × 0.18 = 27.
    expect(stored.data).toEqual([{ diamond_amount: 150, fiat_amount: 27, status: 'pending' }]);
    expect((await provider.client.from('cashout_requests').select('id')).data).toEqual([]);

    const id = responses.find(({ data }) => data)!.data.cashout_id;
    // A repeated request with the same id and amount gets the stored answer and takes no more
    // diamonds.
    expect((await cashOut(150, id)).data).toEqual({ cashout_id: id, fiat_amount: 27 });
    expect(errorMessage(await cashOut(100, id))).toContain('permission denied');
    // Two checks can refuse this one, the missing diamonds or the foreign id, and either message
    // will do.
    expect(errorMessage(await cashOut(150, id, provider))).toMatch(/INSUFFICIENT|permission denied/);
    expect(await diamonds()).toBe(100);

    const service = await backend.service();
    const settle = (status: string) => service.from('cashout_requests').update({ status }).eq('id', id);
    // The user's own attempt to mark the payout as failed must have no effect, otherwise it would
    // return the diamonds.
    await trader.client.from('cashout_requests').update({ status: 'failed' }).eq('id', id);
    expect(await diamonds()).toBe(100);
    // Sets the status to failed three times, once after going back to pending. The refund of 150
    // is paid the first time only, so the balance ends at 250 and not at 550.
    for (const status of ['processing', 'failed', 'failed', 'pending', 'failed']) await settle(status);
    expect(await diamonds()).toBe(250);
  });

  test('credits a payment once, and only when the payment service confirms it', async () => {
    const buyer = await backend.person('buyer');
    const service = await backend.service();
    const payment = { p_reference: 'pay-1', p_user_id: buyer.id, p_coins: 500 };
    const credited = await Promise.all([1, 2, 3].map(() => service.rpc('credit_payment', payment)));
    // Just the request that credits the coins returns true; the repeated ones return false without
    // an error.
    expect(credited.map(({ data }) => data).sort()).toEqual([false, false, true]);
    // A known reference with a different number of coins is an error and not a retry.
    expect(errorMessage(await service.rpc('credit_payment', { ...payment, p_coins: 5 }))).toContain(
      'another one',
    );
    // A new reference, so the refusals below are about who is calling and not about a repeated
    // payment.
    const own = { ...payment, p_reference: 'pay-2' };
    for (const { client } of [buyer, admin, { client: backend.guest() }])
      expect(errorMessage(await client.rpc('credit_payment', own))).toContain('permission denied');
    expect((await buyer.client.rpc('my_balances')).data).toEqual({ coins: 500, diamonds: 0 });
    // Asks for the rows of other users. The filter leaves out the stranger's own rows, so any
    // result would be someone else's money.
    for (const table of ['coin_ledger', 'diamond_ledger', 'wallet_transactions', 'cashout_requests'])
      expect([
        table,
        (await stranger.client.from(table).select('id').neq('user_id', stranger.id)).data,
      ]).toEqual([table, []]);

    // Sends the form of the payment page and returns the HTTP status.
    const buy = async (fields: Record<string, string>) =>
      (await fetch(`${backend.url}/buy-coins`, { method: 'POST', body: new URLSearchParams(fields) })).status;
    const form = await (await fetch(`${backend.url}/buy-coins?uid=${buyer.id}`)).text();
    // The page creates the reference, and submitting the same page twice sends the same one.
    const reference = /name="reference" value="([^"]+)/.exec(form)![1];
    // The form is accepted twice but credited once, and the same reference with 2000 coins is
    // refused. That makes 500 + 100 = 600.
    for (const status of [200, 200, 400])
      expect(await buy({ uid: buyer.id, reference, coins: status === 200 ? '100' : '2000' })).toBe(status);
    expect((await buyer.client.rpc('my_balances')).data.coins).toBe(600);
  });

  test('charges a reach boost once', async () => {
    // The boost costs 200 coins, so 249 pays for one and leaves 49.
    await backend.sql('update profiles set vibe_coins = 249 where id = $1', [trader.id]);
    const redeem = () => trader.client.rpc('redeem_ad_gift', { p_gift_id: 'blaze' });
    const responses = await Promise.all([redeem(), redeem(), redeem()]);
    expect(succeeded(responses)).toHaveLength(1);
    expect(responses.find(({ data }) => data)!.data).toMatchObject({
      reach: 'city',
      radius_km: 30,
      audience_cap: 2000,
    });
    // The other two must fail for lack of coins, not because of some other error.
    expect(responses.map(errorMessage).filter((text) => text?.includes('insufficient'))).toHaveLength(2);
    expect((await profile(trader)).vibe_coins).toBe(49);
  });
});

test('hides sponsored cards of cancelled, past or restricted events', async () => {
  const night = (more: object) =>
    backend.insert('events', { author_id: trader.id, title: 'Night', event_date: '2099-03-06', ...more });
  // The keys become the headlines of the cards, so the lists below name the events that are
  // visible.
  const nights = {
    on: await night({}),
    off: await night({ status: 'cancelled' }),
    over: await night({ event_date: '2020-03-06' }),
    adults: await night({ age_restriction: 18 }),
  };
  for (const [headline, event_id] of Object.entries(nights))
    await backend.insert('contextual_ads', { headline, event_id });
  // Asks as the given person, so the database decides which cards are shown. The filter leaves out
  // cards from other tests.
  const shownTo = async ({ client: db }: Person) => {
    const { data } = await db.from('contextual_ads').select('headline').in('event_id', Object.values(nights));
    return data?.map(({ headline }) => headline).sort();
  };
  // Without a known age the card of the adult event stays hidden. The cancelled and the past event
  // are hidden from everyone here.
  expect(await shownTo(await backend.person('no_age', { birth_year: null }))).toEqual(['on']);
  await backend.sql(`update profiles set birth_date = '1990-01-01' where id = $1`, [stranger.id]);
  expect(await shownTo(stranger)).toEqual(['adults', 'on']);
});

test('stores retried requests once', async () => {
  const { data: own } = await trader.client
    .from('business_profiles')
    .select('id')
    .eq('user_id', trader.id)
    .single();
  // The second value is the column that identifies a repeated row. Where it's undefined, the
  // primary key is used. Each row is built once, so both attempts send the same random id.
  const rows: [string, string | undefined, Record<string, unknown>][] = [
    ['business_profiles', 'user_id', { user_id: trader.id, business_name: 'Braai & Sons' }],
    ['service_nodes', 'user_id', { user_id: trader.id, available: true }],
    ['gig_posts', undefined, { id: randomUUID(), user_id: trader.id, title: 'Lift' }],
    ['ad_campaigns', 'id', { id: randomUUID(), business_id: own!.id, name: 'Twice' }],
  ];
  for (const [table, onConflict, row] of rows) {
    const send = () => trader.client.from(table).upsert(row, { onConflict }).select('id').single();
    const [first, second] = [await send(), await send()];
    // Both attempts must return the same id, which shows that the second one met the row of the
    // first. The table name is included to tell the cases apart on failure.
    expect([table, first.error, second.data]).toEqual([table, null, first.data]);
  }
});

test("erasing an account deletes its rows and corrects other users' counts", async () => {
  // The rows below are of two kinds: those that must vanish with the account, and those of other
  // users that refer to it and must stay with corrected numbers.
  const leavingUser = await backend.person('leaver');
  const erasedEvent = await backend.insert('events', { author_id: leavingUser.id, title: 'Gone' });
  const club = await backend.insert('clubs', { owner_id: trader.id, name: 'Stays' });
  const own = await backend.insert('clubs', { owner_id: leavingUser.id, name: 'Goes' });
  await backend.insert('club_memberships', { club_id: club, user_id: leavingUser.id });
  await backend.insert('club_memberships', { club_id: own, user_id: trader.id });
  // Ties the trader's club to the leaving user's event, so the club's events_count depends on a
  // row that will be erased.
  const team = await backend.insert('sport_teams', { event_id: erasedEvent, name: 'T', club_id: club });
  const match = await backend.insert('sport_matches', {
    event_id: erasedEvent,
    home_team_id: team,
    winner_team_id: team,
  });
  const star = await backend.insert('players', {
    full_name: 'Stays',
    created_by: leavingUser.id,
  });
  // The rating is by the trader, but its match belongs to the erased event, so it has to disappear
  // from the player's average.
  await backend.insert('player_match_ratings', {
    player_id: star,
    match_id: match,
    rater_id: trader.id,
    rating: 8,
  });
  await backend.insert('player_followers', { player_id: star, follower_id: leavingUser.id });
  // A published award for the club that stays. It counts as a trophy until its event is erased.
  await backend.insert('event_awards', {
    event_id: erasedEvent,
    recipient_club_id: club,
    is_published: true,
  });
  await backend.insert('ad_campaigns', {
    business_id: await backend.insert('business_profiles', {
      user_id: leavingUser.id,
      business_name: 'Goes',
    }),
    name: 'Goes',
  });
  // A booking that also involves the provider, and the ledger entry after it, refer to the account
  // as well. Erasing has to get past them.
  await backend.insert('service_bookings', { client_id: leavingUser.id, provider_id: provider.id });
  await backend.insert('coin_ledger', { user_id: leavingUser.id, amount: 5 });

  await backend.sql('select erase_account($1)', [leavingUser.id]);
  // The leaving user was the only member added here, so the remaining 1 comes from creating the
  // club. Event and trophy went with the erased event.
  expect(
    await backend.sql('select members_count, events_count, trophies_count from clubs where id = $1', [club]),
  ).toEqual([{ members_count: 1, events_count: 0, trophies_count: 0 }]);
  // The player stays although the creator is gone: created_by becomes null, the follower is
  // subtracted and the average returns to 0.
  expect(
    await backend.sql('select created_by, follower_count, career_rating from players where id = $1', [star]),
  ).toEqual([{ created_by: null, follower_count: 0, career_rating: '0' }]);
});
