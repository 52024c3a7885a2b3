import { randomUUID } from 'node:crypto';
import { startBackend, type TestBackend } from '../../server/testing';

type Person = Awaited<ReturnType<TestBackend['person']>>;

let backend: TestBackend;
let trader: Person;
let client: Person;
let stranger: Person;
let admin: Person;
let business: string;

const profile = async (who: Person) =>
  (await backend.sql('select * from profiles where id = $1', [who.id]))[0];
const refusal = (answer: { error: { message: string } | null }) => answer.error?.message;

beforeAll(async () => {
  backend = await startBackend();
  [trader, client, stranger, admin] = await Promise.all(
    ['trader', 'client', 'stranger', 'admin'].map((name) => backend.person(name)),
  );
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  business = await backend.insert('business_profiles', { user_id: trader.id, business_name: 'Braai & Co' });
  await backend.insert('business_profiles', { user_id: stranger.id, business_name: 'Elsewhere' });
  await backend.insert('ad_campaigns', {
    business_id: business,
    name: 'Launch',
    status: 'active',
  });
}, 60_000);
afterAll(() => backend?.stop());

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
