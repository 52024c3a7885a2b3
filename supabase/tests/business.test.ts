import { randomUUID } from 'node:crypto';
import { startBackend, type TestBackend } from '../../server/testing';

type Person = Awaited<ReturnType<TestBackend['person']>>;

let backend: TestBackend;
let trader: Person;
let client: Person;
let provider: Person;
let stranger: Person;
let admin: Person;
let business: string;
let node: string;

const profile = async (who: Person) =>
  (await backend.sql('select * from profiles where id = $1', [who.id]))[0];
const refusal = (answer: { error: { message: string } | null }) => answer.error?.message;

beforeAll(async () => {
  backend = await startBackend();
  [trader, client, provider, stranger, admin] = await Promise.all(
    ['trader', 'client', 'provider', 'stranger', 'admin'].map((name) => backend.person(name)),
  );
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  business = await backend.insert('business_profiles', { user_id: trader.id, business_name: 'Braai & Co' });
  await backend.insert('business_profiles', { user_id: stranger.id, business_name: 'Elsewhere' });
  await backend.insert('ad_campaigns', {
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
