import { randomUUID } from 'node:crypto';
import { startBackend, type TestBackend } from '../../server/testing';

type Person = Awaited<ReturnType<TestBackend['person']>>;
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

const profile = async (who: Person) =>
  (await backend.sql('select * from profiles where id = $1', [who.id]))[0];
const succeeded = (answers: { error: unknown }[]) => answers.filter(({ error }) => !error);
const refusal = (answer: { error: { message: string } | null }) => answer.error?.message;

beforeAll(async () => {
  backend = await startBackend();
  [trader, client, provider, stranger, admin] = await Promise.all(
    ['trader', 'client', 'provider', 'stranger', 'admin'].map((name) => backend.person(name)),
  );
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  business = await backend.insert('business_profiles', { user_id: trader.id, business_name: 'Braai & Co' });
  await backend.insert('business_profiles', { user_id: stranger.id, business_name: 'Elsewhere' });
  campaign = await backend.insert('ad_campaigns', {
    business_id: business,
    name: 'Launch',
    status: 'active',
  });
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

/** A booking of the provider by the client, made the way the app makes it. */
const book = async (who = client) => {
  const { data, error } = await who.client
    .from('service_bookings')
    .insert({
      client_id: who.id,
      provider_id: provider.id,
      service_node_id: node,
      amount_cents: 1,
      status: 'completed',
    })
    .select('id, amount_cents, estimated_price, service_type, status')
    .single();
  if (error) throw error;
  return data;
};
const move = (who: Person, id: string, status: string) =>
  who.client
    .from('service_bookings')
    .update({ status, amount_cents: 9_999_999 })
    .eq('id', id)
    .select('status');

describe('who may change what', () => {
  const everyone = ['guest', 'stranger', 'trader', 'provider', 'admin'] as const;
  const as = (who: (typeof everyone)[number]): Db =>
    who === 'guest' ? backend.guest() : { stranger, trader, provider, admin }[who].client;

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
      'edit a campaign by function',
      ['trader'],
      (db) => db.rpc('update_campaign', { p_campaign_id: campaign, p_payload: { subline: 'x' } }),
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

  test.each(attempts)('%s: %s', async (table, _, allowed, attempt) => {
    for (const who of everyone.filter((name) => !allowed.includes(name))) {
      const before = await backend.fingerprint(table);
      await attempt(as(who), 1);
      expect([who, await backend.fingerprint(table)]).toEqual([who, before]);
    }
    // What nobody may do is sound in itself: the server's own key can.
    const before = await backend.fingerprint(table);
    await attempt(allowed.length ? as(allowed[0] as 'trader') : await backend.service(), 2);
    expect(await backend.fingerprint(table)).not.toBe(before);
  });

  test('own score, experience, coins and money cannot be written', async () => {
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
    expect(error).toBeNull();
    expect(await profile(stranger)).toEqual({ ...before, bio: 'hi', updated_at: expect.anything() });
  });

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
        p_sender_id: provider.id,
        p_host_id: stranger.id,
        p_event_id: event,
        p_gift_id: randomUUID(),
      }),
    ],
  ])('%s refuses to act for somebody else, followed or not', async (name, args) => {
    await stranger.client.from('follows').insert({ follower_id: stranger.id, following_id: provider.id });
    const before = await profile(provider);
    expect(refusal(await stranger.client.rpc(name, args()))).toContain('permission denied');
    expect(refusal(await backend.guest().rpc(name, args()))).toContain('permission denied');
    expect(await profile(provider)).toEqual(before);
  });
});

describe('deeds are paid once', () => {
  test('however often and at once the reward is asked for', async () => {
    const fan = await backend.person('fan');
    const asked = (name: string, args: object) =>
      Promise.all([1, 2, 3].map(() => fan.client.rpc(name, args)));
    const score = { uid: fan.id, amount: 8 };

    for (const [name, args] of [
      ['award_coins', { p_action: 'checkin' }],
      ['mint_equity', { p_action: 'PHYSICAL_CHECKIN' }],
      ['add_xp', { p_user_id: fan.id, p_action: 'CHECK_IN' }],
      ['increment_profile_score', score],
    ] as const)
      await fan.client.rpc(name, args);
    expect(await profile(fan)).toMatchObject({ vibe_coins: 0, xp: 0, vibe_score: '0.00000000' });

    await fan.client.from('live_checkins').insert({ event_id: event, user_id: fan.id });
    const coins = await asked('award_coins', { p_action: 'checkin' });
    expect(coins.map(({ data }) => data).sort()).toEqual([0, 0, 30]);
    const minted = await asked('mint_equity', { p_action: 'PHYSICAL_CHECKIN' });
    expect(minted.map(({ data }) => data.minted).sort()).toEqual([0, 0, 5]);
    await asked('add_xp', { p_user_id: fan.id, p_action: 'CHECK_IN' });
    await asked('increment_profile_score', score);
    await fan.client.rpc('increment_profile_score', { ...score, amount: 5000 });

    // Leaving and coming back is the same deed.
    await fan.client.from('live_checkins').delete().eq('user_id', fan.id);
    await fan.client.from('live_checkins').insert({ event_id: event, user_id: fan.id });
    await asked('award_coins', { p_action: 'checkin' });
    await asked('increment_profile_score', score);
    expect(await profile(fan)).toMatchObject({ vibe_coins: 30, xp: 50, vibe_score: '13.00000000' });
  });

  test('a level, a title and badges follow the figures', async () => {
    const host = await backend.person('host');
    await backend.insert('events', { author_id: host.id, title: 'First' });
    const reward = await host.client.rpc('add_xp', { p_user_id: host.id, p_action: 'EVENT_POST' });
    expect(reward.data).toEqual({ xp: 100, level: 2, leveledUp: true });
    const notices = await backend.sql('select type, title from notifications where recipient_id = $1', [
      host.id,
    ]);
    expect(notices).toEqual([{ type: 'level_up', title: 'Reached Level 2!' }]);

    await backend.sql('update profiles set vibe_coins = 80, current_streak = 7 where id = $1', [host.id]);
    const show = async (url: string) => {
      await backend.insert('event_gallery', { event_id: event, user_id: host.id, url });
      return (await host.client.rpc('award_coins', { p_action: 'gallery_post' })).data;
    };
    const file = `${host.id}/1.jpg`;
    await backend.insert('storage.objects', { bucket_id: 'event-media', name: file });
    expect(await show('https://x.za/1.jpg')).toBe(0);
    expect(await show(`${backend.url}/storage/v1/object/public/event-media/${host.id}/2.jpg`)).toBe(0);
    expect(await show(`${backend.url}/storage/v1/object/public/event-media/${file}`)).toBe(130);
    expect((await profile(host)).reputation_status).toBe('Local Regular');

    expect((await host.client.rpc('recompute_vibe_score', { p_user_id: host.id })).data).toBe(125);
    const save = async (p_badges: string[]) => (await host.client.rpc('save_badges', { p_badges })).data;
    expect(await save(['first_yolv', 'social_elite', 'yolv_master'])).toEqual(['loyal_raroz', 'first_yolv']);
    for (let more = 0; more < 4; more += 1)
      await backend.insert('events', { author_id: host.id, title: 'More' });
    expect(await save(['yolv_master', 'first_yolv'])).toEqual(['loyal_raroz', 'yolv_master', 'first_yolv']);
    expect(await save(['<b>'])).toBeNull();
  });

  test('a score worked out anew keeps what was credited and burnt', async () => {
    const maker = await backend.person('maker');
    await backend.insert('events', { author_id: maker.id, title: 'First' });
    const recompute = async () =>
      (await maker.client.rpc('recompute_vibe_score', { p_user_id: maker.id })).data;
    const formula = await recompute();
    const { data } = await maker.client.rpc('mint_equity', { p_action: 'EVENT_HOSTING' });
    expect(data.minted).toBe(12.5);
    await backend.insert('wallet_transactions', {
      user_id: maker.id,
      amount: 900,
      direction: 'credit',
      reason: 'booking_complete',
    });
    await maker.client.rpc('burn_equity', { p_amount: 100.5 });
    expect(await recompute()).toBe(formula + 12 - 100);
    expect((await profile(maker)).vibe_score).toBe(`${formula + 12 - 100}.00000000`);
  });

  test('equity is burnt down to nothing and no further', async () => {
    await backend.sql('update profiles set vibe_score = 9.5 where id = $1', [client.id]);
    const burn = (p_amount: number) => client.client.rpc('burn_equity', { p_amount });
    expect(refusal(await burn(10))).toBe('Insufficient Voru Score.');
    expect(refusal(await burn(-10))).toContain('invalid input');
    expect(succeeded(await Promise.all([burn(9.5), burn(9.5)]))).toHaveLength(1);
    expect((await profile(client)).vibe_score).toBe('0.00000000');
  });
});

describe('coins and diamonds', () => {
  test('the same coins are not given twice, and people may give to each other at once', async () => {
    const [legend] = await backend.sql(`select id, coin_cost from gift_registry where tier = 'legend'`);
    const [other] = await backend.sql(`select id from gift_registry where tier = 'other'`);
    await backend.sql('update gift_registry set coin_cost = 250 where id = $1', [legend.id]);
    const [anna, bheki] = await Promise.all([backend.person('anna'), backend.person('bheki')]);
    const annas = await backend.insert('events', { author_id: anna.id, title: 'Hers' });
    const bhekis = await backend.insert('events', { author_id: bheki.id, title: 'His' });
    for (const who of [anna, bheki]) await backend.insert('coin_ledger', { user_id: who.id, amount: 300 });
    const give = (from: Person, to: Person, at: string, gift = legend.id) =>
      from.client.rpc('process_gift', {
        p_sender_id: from.id,
        p_host_id: to.id,
        p_event_id: at,
        p_gift_id: gift,
      });

    expect(refusal(await give(anna, anna, annas))).toContain('invalid input');
    expect(refusal(await give(anna, stranger, bhekis))).toContain('invalid input');
    const given = await Promise.all(
      [1, 2, 3].flatMap(() => [give(anna, bheki, bhekis), give(bheki, anna, annas)]),
    );
    expect(succeeded(given)).toHaveLength(2);
    expect(new Set(given.map(refusal))).toEqual(new Set([undefined, 'INSUFFICIENT_COINS']));
    for (const who of [anna, bheki])
      expect((await who.client.rpc('my_balances')).data).toEqual({ coins: 50, diamonds: 125 });

    await bheki.client.from('user_blocks').insert({ blocker_id: bheki.id, blocked_id: anna.id });
    expect(refusal(await give(anna, bheki, bhekis, other.id))).toContain('not possible with this person');
  });

  test('the last diamonds are cashed out once', async () => {
    await backend.insert('diamond_ledger', { user_id: trader.id, amount: 250 });
    const cashOut = (p_diamond_amount: number) => trader.client.rpc('request_cashout', { p_diamond_amount });
    expect(refusal(await cashOut(99))).toContain('invalid input');
    const answers = await Promise.all([1, 2, 3, 4].map(() => cashOut(150)));
    expect(succeeded(answers)).toHaveLength(1);
    expect(new Set(answers.map(refusal))).toEqual(new Set([undefined, 'INSUFFICIENT_DIAMONDS']));
    expect((await trader.client.rpc('my_balances')).data).toEqual({ coins: 0, diamonds: 100 });
    expect(
      (await trader.client.from('cashout_requests').select('diamond_amount, fiat_amount, status')).data,
    ).toEqual([{ diamond_amount: 150, fiat_amount: 27, status: 'pending' }]);
    expect((await provider.client.from('cashout_requests').select('id')).data).toEqual([]);
  });

  test('a reach boost takes its price once', async () => {
    await backend.sql('update profiles set vibe_coins = 249 where id = $1', [trader.id]);
    const redeem = () => trader.client.rpc('redeem_ad_gift', { p_gift_id: 'blaze' });
    const answers = await Promise.all([redeem(), redeem(), redeem()]);
    expect(succeeded(answers)).toHaveLength(1);
    expect(answers.find(({ data }) => data)!.data).toMatchObject({
      reach: 'city',
      radius_km: 30,
      audience_cap: 2000,
    });
    expect(answers.map(refusal).filter((text) => text?.includes('insufficient'))).toHaveLength(2);
    expect((await profile(trader)).vibe_coins).toBe(49);
  });
});

describe('bookings', () => {
  test('the price comes from the offer; only the client releases, and the provider is paid once', async () => {
    const booking = await book();
    expect(booking).toMatchObject({
      amount_cents: 17_600,
      estimated_price: 176,
      service_type: 'DJ',
      status: 'escrow_held',
    });
    const before = await profile(provider);

    expect((await move(stranger, booking.id, 'completed')).data).toEqual([]);
    expect(refusal(await move(provider, booking.id, 'completed'))).toContain('permission denied');
    expect(await profile(provider)).toEqual(before);

    const releases = await Promise.all([1, 2, 3, 4].map(() => move(client, booking.id, 'completed')));
    expect(releases.map(({ data }) => data?.[0].status)).toEqual(Array(4).fill('completed'));
    const follow = {
      user_id: provider.id,
      check_in_reliable: true,
      cargo_intact: true,
      social_positive: true,
    };
    expect(
      (await client.client.rpc('increment_wallet_balance', { user_id: provider.id, amount: 176 })).data,
    ).toBe(true);
    expect((await client.client.rpc('update_sis_score', follow)).data).toBe(true);
    await client.client.rpc('add_xp', { p_user_id: provider.id, p_action: 'BOOKING_COMPLETE' });
    expect(await profile(provider)).toMatchObject({
      wallet_balance: '176.00',
      xp: before.xp + 200,
      social_integrity_score: '84.5',
    });
    expect(
      (await provider.client.from('wallet_transactions').select('amount, direction, reason')).data,
    ).toEqual([{ amount: 176, direction: 'credit', reason: 'booking_complete' }]);

    // A review counts by its stars, once, whatever the phone says about the job.
    const review = (who: Person, p_rating: number) =>
      who.client.rpc('submit_service_review', { p_booking_id: booking.id, p_rating, p_comment: 'ok' });
    expect((await review(stranger, 5)).error).not.toBeNull();
    expect((await review(client, 5)).data).toMatchObject({
      provider_id: provider.id,
      reviewer_id: client.id,
    });
    expect((await review(client, 1)).data).toMatchObject({ rating: 1 });
    await Promise.all([1, 2, 3].map(() => client.client.rpc('update_sis_score', follow)));
    expect((await profile(provider)).social_integrity_score).toBe('74.00');
  });

  test('a disputed booking pays nobody, and only its sides can complain', async () => {
    const { id } = await book();
    const before = await profile(provider);
    const complain = (who: Person, raised_by = who.id) =>
      who.client.from('disputes').insert({ booking_id: id, raised_by, reason: 'late' });
    expect((await complain(stranger)).error).not.toBeNull();
    expect((await complain(client, provider.id)).error).not.toBeNull();
    expect((await move(provider, id, 'disputed')).data).toEqual([{ status: 'disputed' }]);
    expect((await complain(provider)).error).toBeNull();
    expect(refusal(await move(client, id, 'completed'))).toContain('permission denied');
    expect(await profile(provider)).toEqual(before);
  });

  test('nobody books an offer that is closed, foreign or across a block', async () => {
    const attempt = (who: Person, provider_id = provider.id) =>
      who.client.from('service_bookings').insert({ client_id: who.id, provider_id, service_node_id: node });
    expect(refusal(await attempt(client, trader.id))).toContain('not available');
    await provider.client.from('user_blocks').insert({ blocker_id: provider.id, blocked_id: stranger.id });
    expect(refusal(await attempt(stranger))).toContain('not possible with this person');
    await provider.client.from('service_nodes').update({ available: false }).eq('id', node);
    expect(refusal(await attempt(client))).toContain('not available');
  });

  test('a gig sent twice is one gig, taken by others only', async () => {
    const p_payload = {
      id: randomUUID(),
      title: 'Carry',
      category: 'crew',
      user_id: provider.id,
      active: true,
    };
    const post = () => client.client.rpc('create_gig_post', { p_payload });
    expect((await post()).data).toMatchObject({ user_id: client.id, tab: 'Event Logistics' });
    expect((await post()).error).toBeNull();
    expect(refusal(await stranger.client.rpc('create_gig_post', { p_payload }))).toContain(
      'permission denied',
    );
    const take = (who: Person) =>
      who.client.rpc('accept_gig', { p_gig_id: p_payload.id, p_worker_id: who.id });
    expect((await take(client)).error).not.toBeNull();
    const taken = [await take(trader), await take(trader)].map(({ data }) => data.id);
    expect(taken[0]).toBe(taken[1]);
    expect((await client.client.from('gig_acceptances').select('worker_id')).data).toEqual([
      { worker_id: trader.id },
    ]);
    expect((await provider.client.from('gig_acceptances').select('worker_id')).data).toEqual([]);
  });
});

test('a partnership shows the other business once it is active', async () => {
  const [{ id: own }] = await backend.sql('select id from business_profiles where user_id = $1', [
    stranger.id,
  ]);
  const pair = { business_id: own, partner_id: business };
  expect((await stranger.client.from('business_partnerships').insert(pair)).error).toBeNull();
  const seen = async (who: Person, other: string) => [
    (await who.client.from('business_profiles').select('business_name').eq('id', other)).data,
    (await who.client.from('business_partnerships').select('partner_name').match(pair)).data,
  ];
  expect(await seen(stranger, business)).toEqual([[], [{ partner_name: null }]]);
  expect((await seen(trader, own))[0]).toEqual([]);
  await backend.sql(`update business_partnerships set status = 'active' where business_id = $1`, [own]);
  const name = 'Braai & Co';
  expect(await seen(stranger, business)).toEqual([[{ business_name: name }], [{ partner_name: name }]]);
  expect((await seen(trader, own))[0]).toEqual([{ business_name: 'Elsewhere' }]);
});

test('what the app sends again is stored once', async () => {
  const { data: own } = await trader.client
    .from('business_profiles')
    .select('id')
    .eq('user_id', trader.id)
    .single();
  const rows: [string, string | undefined, Record<string, unknown>][] = [
    ['business_profiles', 'user_id', { user_id: trader.id, business_name: 'Braai & Sons' }],
    ['service_nodes', 'user_id', { user_id: trader.id, available: true }],
    ['gig_posts', undefined, { id: randomUUID(), user_id: trader.id, title: 'Lift' }],
    ['ad_campaigns', 'id', { id: randomUUID(), business_id: own!.id, name: 'Twice' }],
  ];
  for (const [table, onConflict, row] of rows) {
    const send = () => trader.client.from(table).upsert(row, { onConflict }).select('id').single();
    const [first, second] = [await send(), await send()];
    expect([table, first.error, second.data]).toEqual([table, null, first.data]);
  }
});

describe('business tools', () => {
  test('a store opens under an address of its own, with its visible blocks', async () => {
    const publish = (who: Person, p_biz_id: string, p_slug: string) =>
      who.client.rpc('publish_store', { p_biz_id, p_slug });
    const ids = [];
    for (const [position, block_type] of ['hero', 'gallery', 'gone'].entries()) {
      const config = block_type === 'gallery' ? '{"columns": 3}' : {};
      const { data } = await trader.client
        .from('business_page_blocks')
        .insert({ business_id: business, block_type, position, config })
        .select('id, config')
        .single();
      ids.push(data!.id);
      if (block_type === 'gallery') expect(data!.config).toEqual({ columns: 3 });
    }
    await backend.sql('delete from business_page_blocks where id <> all ($1)', [ids]);
    const shown = async () =>
      (await backend.guest().from('business_page_blocks').select('block_type').order('position')).data!.map(
        (row) => row.block_type,
      );
    expect(await shown()).toEqual([]);
    expect(refusal(await publish(stranger, business, 'mine'))).toContain('permission denied');
    expect((await publish(trader, business, 'braai')).data).toMatchObject({
      store_enabled: true,
      store_slug: 'braai',
    });
    const [{ id: elsewhere }] = await backend.sql('select id from business_profiles where user_id = $1', [
      stranger.id,
    ]);
    expect((await publish(stranger, elsewhere, 'braai')).error?.code).toBe('23505');

    await trader.client.rpc('delete_page_block', { p_block_id: ids[2] });
    const order = (who: Person, blocks: string[]) =>
      who.client.rpc('reorder_page_blocks', { p_blocks: blocks.map((id, position) => ({ id, position })) });
    expect((await order(trader, [ids[1], ids[0]])).data).toBe(true);
    expect(await shown()).toEqual(['gallery', 'hero']);
    expect((await order(trader, [ids[0], ids[1], randomUUID()])).error).not.toBeNull();
    expect((await order(stranger, [ids[0], ids[1]])).error).not.toBeNull();
    expect(await shown()).toEqual(['gallery', 'hero']);
  });

  test('showings and taps count for the campaign; its owner alone reads them', async () => {
    const id = randomUUID();
    const payload = {
      id,
      business_id: business,
      name: 'Tile',
      status: 'active',
      impressions: 900,
      created_at: '2099-01-01',
    };
    await trader.client.rpc('create_campaign', { p_payload: payload });
    const again = await trader.client.rpc('create_campaign', { p_payload: { ...payload, name: 'Tile 2' } });
    expect(again.data).toMatchObject({ id, name: 'Tile 2', impressions: 0 });
    expect(new Date(again.data.created_at).getFullYear()).toBeLessThan(2099);

    const report = (event_type: string) =>
      backend
        .guest()
        .from('campaign_analytics')
        .insert({ campaign_id: id, event_type, business_id: 'ecosystem-partner' });
    await Promise.all(['impression', 'impression', 'click'].map(report));
    expect((await report('conversion')).error).not.toBeNull();
    await trader.client.from('ad_campaigns').update({ status: 'paused', clicks: 70 }).eq('id', id);
    expect((await report('click')).error).not.toBeNull();
    expect(
      (await backend.sql('select impressions, clicks, conversions from ad_campaigns where id = $1', [id]))[0],
    ).toEqual({
      impressions: 2,
      clicks: 1,
      conversions: 0,
    });
    expect(
      (await trader.client.from('campaign_analytics').select('id').eq('business_id', business)).data,
    ).toHaveLength(3);
    expect((await stranger.client.from('campaign_analytics').select('id')).data).toEqual([]);
    expect((await backend.guest().from('ad_campaigns').select('id').eq('id', id)).data).toEqual([]);
  });

  test('a survey is answered once, thanked for once a day, and names nobody', async () => {
    const ask = async (question: string) =>
      (
        await trader.client
          .from('surveys')
          .insert({ author_id: trader.id, question, reward_xp: 20 })
          .select('id')
          .single()
      ).data!.id;
    const [first, second] = [await ask('Braai or pool?'), await ask('Day or night?')];
    const reader = await backend.person('reader');
    const answer = (survey_id: string, given: string[], skipped = false, who = reader) =>
      who.client
        .from('survey_responses')
        .upsert({ survey_id, user_id: who.id, answer: given, skipped }, { onConflict: 'survey_id,user_id' })
        .select('answer');
    const waiting = async () =>
      (await reader.client.rpc('next_survey'))
        .data!.map((survey: { id: string }) => survey.id)
        .filter((id: string) => [first, second].includes(id));

    expect(await waiting()).toEqual([first, second]);
    await answer(first, [], true);
    expect([await waiting(), (await profile(reader)).xp]).toEqual([[second], 0]);
    await answer(first, ['Braai', 'Pool']);
    await answer(first, ['Braai']);
    expect((await answer(first, [], true)).data).toEqual([{ answer: ['Braai'] }]);
    await answer(second, ['Night']);
    expect((await profile(reader)).xp).toBe(20);
    expect((await answer(first, ['Pool'], false, trader)).error).not.toBeNull();

    await answer(first, ['Braai'], false, client);
    await answer(first, ['Pool'], false, admin);
    const results = (who: Person) => who.client.rpc('survey_results', { p_survey_id: first });
    expect((await results(trader)).data).toEqual([
      { answer: 'Braai', votes: 2 },
      { answer: 'Pool', votes: 1 },
    ]);
    expect((await results(reader)).data).toEqual([]);
    expect(
      (await trader.client.from('survey_responses').select('user_id').eq('survey_id', first)).data,
    ).toEqual([]);
  });
});

test('an account that goes takes its rows along and leaves the others right', async () => {
  const leaver = await backend.person('leaver');
  const gone = await backend.insert('events', { author_id: leaver.id, title: 'Gone' });
  const club = await backend.insert('clubs', { owner_id: trader.id, name: 'Stays' });
  const own = await backend.insert('clubs', { owner_id: leaver.id, name: 'Goes' });
  await backend.insert('club_memberships', { club_id: club, user_id: leaver.id });
  await backend.insert('club_memberships', { club_id: own, user_id: trader.id });
  const team = await backend.insert('sport_teams', { event_id: gone, name: 'T', club_id: club });
  const match = await backend.insert('sport_matches', {
    event_id: gone,
    home_team_id: team,
    winner_team_id: team,
  });
  const star = await backend.insert('players', {
    full_name: 'Stays',
    user_id: leaver.id,
    created_by: leaver.id,
  });
  await backend.insert('player_match_ratings', {
    player_id: star,
    match_id: match,
    rater_id: trader.id,
    rating: 8,
  });
  await backend.insert('player_followers', { player_id: star, follower_id: leaver.id });
  await backend.insert('event_awards', { event_id: gone, recipient_club_id: club, is_published: true });
  await backend.insert('ad_campaigns', {
    business_id: await backend.insert('business_profiles', { user_id: leaver.id, business_name: 'Goes' }),
    name: 'Goes',
  });
  await backend.insert('service_bookings', { client_id: leaver.id, provider_id: provider.id });
  await backend.insert('coin_ledger', { user_id: leaver.id, amount: 5 });

  await backend.sql('select erase_account($1)', [leaver.id]);
  expect(
    await backend.sql('select members_count, events_count, trophies_count from clubs where id = $1', [club]),
  ).toEqual([{ members_count: 1, events_count: 0, trophies_count: 0 }]);
  expect(
    await backend.sql('select user_id, follower_count, career_rating from players where id = $1', [star]),
  ).toEqual([{ user_id: null, follower_count: 0, career_rating: '0' }]);
});
