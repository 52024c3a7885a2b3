/*
 * Checks the tools for businesses against a test backend: partnerships, store pages, missions on
 * event pages, and surveys. Four users share the file: a trader who owns the main business, a
 * client who views things, a stranger who owns a rival business, and an admin who moderates. Tests
 * act through each user's own client, so the database's access rules apply, and use direct SQL to
 * prepare or inspect state. Missions and surveys are deleted before each test of their group, but
 * profiles, blocks and businesses remain, so tests that change these restore what later ones need.
 */
import { randomUUID } from 'node:crypto';
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { errorMessage } from './helpers';

let backend: TestBackend;
let trader: Person;
let client: Person;
let stranger: Person;
let admin: Person;
let business: string;

const profile = async (who: Person) =>
  (await backend.sql('select * from profiles where id = $1', [who.id]))[0];

beforeAll(async () => {
  backend = await startBackend();
  [trader, client, stranger, admin] = await backend.people('trader', 'client', 'stranger', 'admin');
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  business = await backend.insert('business_profiles', { user_id: trader.id, business_name: 'Braai & Co' });
  // The stranger owns a business too. Refusals therefore show that ownership of the particular
  // business is checked, not just whether the user has one.
  await backend.insert('business_profiles', { user_id: stranger.id, business_name: 'Elsewhere' });
  await backend.insert('ad_campaigns', {
    business_id: business,
    name: 'Launch',
    status: 'active',
  });
}, 60_000);
afterAll(() => backend?.stop());

test('a partnership reveals the other business once it is active', async () => {
  const [{ id: own }] = await backend.sql('select id from business_profiles where user_id = $1', [
    stranger.id,
  ]);
  const pair = { business_id: own, partner_id: business };
  expect((await stranger.client.from('business_partnerships').insert(pair)).error).toBeNull();
  // Reads both sides of the rule: the other business's own row, and the partner's name as shown in
  // the partnership. Rows that a user may not see are left out without an error, hence the empty
  // lists.
  const readVisible = async (who: Person, businessId: string) => [
    (await who.client.from('business_profiles').select('business_name').eq('id', businessId)).data,
    (await who.client.from('business_partnerships').select('partner_name').match(pair)).data,
  ];
  // The requester sees the pending partnership but not the partner's name. Otherwise anybody could
  // learn about a hidden business by sending it a request.
  expect(await readVisible(stranger, business)).toEqual([[], [{ partner_name: null }]]);
  expect((await readVisible(trader, own))[0]).toEqual([]);
  // Only the status changes, so it alone explains why both businesses can now see each other. This
  // test must run before the store is published, which would make the trader's business visible
  // anyway.
  await backend.sql(`update business_partnerships set status = 'active' where business_id = $1`, [own]);
  const name = 'Braai & Co';
  expect(await readVisible(stranger, business)).toEqual([
    [{ business_name: name }],
    [{ partner_name: name }],
  ]);
  expect((await readVisible(trader, own))[0]).toEqual([{ business_name: 'Elsewhere' }]);
});

describe('business tools', () => {
  // The last address starts with a Cyrillic letter. A check that accepts lowercase letters of
  // every alphabet would let it through.
  test.each(['Braai', 'braai.co', '../profile', 'braai co', 'бraai'])(
    'rejects "%s" as a store address',
    async (p_slug) => {
      const answer = await trader.client.rpc('publish_store', { p_biz_id: business, p_slug });
      expect(errorMessage(answer)).toContain('lowercase letters, digits and hyphens');
    },
  );

  test('publishes a store at its own address with the visible blocks', async () => {
    const publish = (who: Person, p_biz_id: string, p_slug: string) =>
      who.client.rpc('publish_store', { p_biz_id, p_slug });
    // The ids are created here and not by the database, so that sending a block again updates the
    // same row instead of adding another.
    const blocks = ['hero', 'gallery', 'gone'].map((block_type, position) => ({
      id: randomUUID(),
      business_id: business,
      block_type,
      position,
      config: { headline: block_type },
    }));
    const ids = blocks.map(({ id }) => id);
    const store = (who: Person, row: object) =>
      who.client.from('business_page_blocks').upsert(row).select('id');
    // Send every block twice: a client retries after a lost response.
    for (const row of [...blocks, ...blocks]) expect((await store(trader, row)).error).toBeNull();
    // Remove all other blocks, so that the checks of the order below see just these three.
    await backend.sql('delete from business_page_blocks where id <> all ($1)', [ids]);
    const readShown = async () =>
      (await backend.guest().from('business_page_blocks').select('block_type').order('position')).data!.map(
        (row) => row.block_type,
      );
    // Guests see no blocks until the store is published, even though the blocks are already
    // stored.
    expect(await readShown()).toEqual([]);
    expect(errorMessage(await publish(stranger, business, 'mine'))).toContain('permission denied');
    expect((await publish(trader, business, 'braai')).data).toMatchObject({
      store_enabled: true,
      store_slug: 'braai',
    });
    const [{ id: elsewhere }] = await backend.sql('select id from business_profiles where user_id = $1', [
      stranger.id,
    ]);
    // 23505 is PostgreSQL's code for a unique violation: an address belongs to one store only.
    expect((await publish(stranger, elsewhere, 'braai')).error?.code).toBe('23505');

    await trader.client.from('business_page_blocks').delete().eq('id', ids[2]);
    const order = (who: Person, p_ids: string[]) => who.client.rpc('reorder_page_blocks', { p_ids });
    expect((await order(trader, [ids[1], ids[0]])).data).toBe(true);
    expect(await readShown()).toEqual(['gallery', 'hero']);
    // One unknown id must refuse the whole list. This list would put the hero first again, so the
    // final check also shows that no part of it was applied.
    expect((await order(trader, [ids[0], ids[1], randomUUID()])).error).not.toBeNull();
    expect((await order(stranger, [ids[0], ids[1]])).error).not.toBeNull();
    // Strangers can't take over, change or move the blocks.
    expect((await store(stranger, blocks[0])).error).not.toBeNull();
    expect((await store(stranger, { ...blocks[0], business_id: elsewhere })).error).not.toBeNull();
    // A delete that matches no permitted row reports no error, so its failure shows only in the
    // final check, where the hero block must still exist.
    await stranger.client.from('business_page_blocks').delete().eq('id', ids[0]);
    expect(
      (await store(trader, { ...blocks[0], config: { text: 'x'.repeat(50_000) } })).error,
    ).not.toBeNull();
    expect(await readShown()).toEqual(['gallery', 'hero']);
  });

  describe('missions on event pages', () => {
    // By default a mission is valid and visible before an event, so each test changes just what it
    // is about. Each call creates a new id; to store the same mission twice, keep the object.
    const mission = (more: object = {}) => ({
      id: randomUUID(),
      business_id: business,
      name: 'Tile',
      headline: 'Late plates',
      status: 'active',
      targeting: { event_phases: ['pre_event'] },
      ...more,
    });
    // The default business stays the trader's, even when somebody else stores the mission. This is
    // how tests attempt to write for a business that isn't their own.
    const store = (row: object, who = trader) =>
      who.client.from('ad_campaigns').upsert(row).select('*').single();
    const readShown = async (who: { rpc: Person['client']['rpc'] }, phase = 'pre_event') =>
      (await who.rpc('event_missions', { p_phase: phase })).data as { id: string; headline: string }[];
    // Gives the date some days away, on a clock two hours ahead of UTC. At 23:00 UTC, day(0) is
    // already the next date; without the shift, tests near midnight would be off by one day.
    const day = (away: number) =>
      new Date(Date.now() + 7_200_000 + away * 86_400_000).toISOString().slice(0, 10);
    beforeEach(() => backend.sql('delete from ad_campaigns'));

    test('counts views and taps once per user and day, without exposing them', async () => {
      // Owners can't choose their own counts or creation time: the database ignores both values
      // instead of refusing the row.
      const { data: kept } = await store({ ...mission(), impressions: 900, created_at: '2099-01-01' });
      expect(kept).toMatchObject({ impressions: 0 });
      expect(new Date(kept.created_at).getFullYear()).toBeLessThan(2099);
      const note = (db: Pick<Person['client'], 'rpc'>, kind = 'impression') =>
        db.rpc('note_missions', { p_event_type: kind, p_campaign_ids: [kept.id] });
      for (const who of [client, client, stranger, trader]) await note(who.client);
      await note(client.client, 'click');
      await Promise.all(Array.from({ length: 105 }, () => note(backend.guest())));
      expect((await note(client.client, 'conversion')).error).not.toBeNull();
      await trader.client.from('ad_campaigns').update({ clicks: 70, is_taken_down: true }).eq('id', kept.id);
      // 109 views were sent. The client's second one doesn't count, and three signed-in users can
      // add three at most, so at least 99 guest views count but not all 105. The owner's attempt
      // to set 70 clicks changes nothing.
      const counts = { impressions: 102, clicks: 1 };
      expect(
        await backend.sql('select impressions, clicks, is_taken_down from ad_campaigns where id = $1', [
          kept.id,
        ]),
      ).toEqual([{ ...counts, is_taken_down: false }]);
      const week = (await trader.client.rpc('mission_week')).data;
      // The week has a row for each day, including days without views, and today comes last.
      expect(week).toHaveLength(7);
      expect(week.at(-1)).toMatchObject(counts);
      expect((await client.client.rpc('mission_week')).data).toEqual([]);
      // Nobody reads or writes the single events directly, not even the owner, who gets only the
      // totals. Direct inserts would also get around the rule of one view per user and day.
      for (const who of [trader.client, stranger.client, backend.guest()]) {
        expect((await who.from('campaign_analytics').select('*')).error).not.toBeNull();
        expect(
          (await who.from('campaign_analytics').insert({ campaign_id: kept.id, event_type: 'click' })).error,
        ).not.toBeNull();
      }
      // Move the events 31 days back instead of waiting, so that the next run of the jobs deletes
      // them as too old.
      await backend.sql(`update campaign_analytics set day = day - 31`);
      await backend.runJobs();
      expect(await backend.sql('select from campaign_analytics')).toEqual([]);
    });

    test('counts all viewers who see the same tiles in any order', async () => {
      const ids = (await Promise.all([1, 2, 3].map(() => store(mission())))).map(({ data }) => data.id);
      // Half of the guests send the ids in reverse order. If the function updated the rows in the
      // order given, simultaneous calls could lock them crosswise and end in a deadlock.
      const responses = await Promise.all(
        Array.from({ length: 60 }, (_, index) =>
          backend.guest().rpc('note_missions', {
            p_event_type: 'impression',
            p_campaign_ids: index % 2 ? ids : ids.toReversed(),
          }),
        ),
      );
      expect(responses.filter(({ error }) => error)).toEqual([]);
      // A single distinct value means that all three missions have the same count, so no view was
      // lost on any of them.
      expect(await backend.sql('select distinct impressions from ad_campaigns')).toEqual([
        { impressions: 60 },
      ]);
    });

    test('rotates missions by business, so that many missions get no advantage', async () => {
      const [{ id: rival }] = await backend.sql('select id from business_profiles where user_id = $1', [
        stranger.id,
      ]);
      await store(mission({ business_id: rival, headline: 'Only one' }), stranger);
      await trader.client.from('ad_campaigns').insert(Array.from({ length: 40 }, () => mission()));
      const tiles = await readShown(client.client);
      expect(tiles).toHaveLength(20);
      // With 40 missions against one, the rival still appears among the first two, because
      // businesses take turns. Which of the two comes first isn't fixed, so the test doesn't ask
      // for a position.
      expect(tiles.slice(0, 2).map(({ headline }) => headline)).toContain('Only one');
      await client.client.from('user_blocks').insert({ blocker_id: client.id, blocked_id: stranger.id });
      expect((await readShown(client.client)).some(({ headline }) => headline === 'Only one')).toBe(false);
      // Blocks aren't reset between tests, and later ones need the client to see the stranger's
      // missions again.
      await client.client.from('user_blocks').delete().eq('blocker_id', client.id);
    });

    // Each case gives its name, the changes to the mission, the viewer's profile and whether the
    // viewer sees it. An invalid minimum age or a maximum below 18 is ignored, so those missions
    // stay visible. The finished mission ended two days ago and not yesterday, because a mission
    // may still run during the night after its last day.
    test.each<[string, object, object, boolean]>([
      ['within its dates', { start_date: day(0), end_date: day(1) }, {}, true],
      ['before its start date', { start_date: day(2) }, {}, false],
      ['over', { end_date: day(-2) }, {}, false],
      ['without text', { headline: ' ' }, {}, false],
      ['in draft status', { status: 'draft' }, {}, false],
      ['for women', { targeting: { demographics: { gender: ['Female'] } } }, { gender: 'Man' }, false],
      ['for all genders', { targeting: { demographics: { gender: ['All'] } } }, { gender: 'Man' }, true],
      [
        'for a city by its old name',
        { targeting: { geographic: { cities: ['Nelspruit'] } } },
        { city: 'Mbombela' },
        true,
      ],
      [
        'for a city including its suburbs',
        { targeting: { geographic: { cities: ['Johannesburg'] } } },
        { city: 'Soweto' },
        true,
      ],
      ['elsewhere', { targeting: { geographic: { cities: ['Durban'] } } }, { city: 'Cape Town' }, false],
      ['for users over 30', { targeting: { demographics: { age_min: '30' } } }, { birth_year: 2006 }, false],
      [
        'with an invalid minimum age',
        { targeting: { demographics: { age_min: 'old' } } },
        { birth_year: 2006 },
        true,
      ],
      [
        'with a maximum age below 18',
        { targeting: { demographics: { age_max: 17 } } },
        { birth_year: 1980 },
        true,
      ],
    ])('a mission %s', async (_, { targeting, ...more }: any, viewer, isSeen) => {
      // Merge the targeting separately. A case that sets only a city would otherwise replace the
      // whole object and lose the event phase.
      const { error } = await store(
        mission({ ...more, targeting: { event_phases: ['pre_event'], ...targeting } }),
      );
      expect(error).toBeNull();
      // Start from empty values, because the profile still holds those of the previous case.
      const before = { gender: null, city: null, birth_year: null, ...viewer };
      await backend.sql('update profiles set gender = $2, city = $3, birth_year = $4 where id = $1', [
        client.id,
        before.gender,
        before.city,
        before.birth_year,
      ]);
      expect(await readShown(client.client)).toHaveLength(isSeen ? 1 : 0);
      expect(await readShown(client.client, 'post_event')).toEqual([]);
    });

    test('shows and counts a mission until the night of its last day ends', async () => {
      const { data: lateMission } = await store(mission({ end_date: day(-1) }));
      // This returns a complete "create or replace" statement, so running it later restores the
      // original function.
      const [{ kept }] = await backend.sql(`select pg_get_functiondef('app.night_date'::regproc) as kept`);
      // Going back 30 hours always gives yesterday or the day before: 12:00 becomes 06:00
      // yesterday, and 03:00 becomes 21:00 two days ago. A mission that ended yesterday is thus
      // still in its last night, whatever the time of the test run.
      await backend.sql(`create or replace function app.night_date(p_at timestamptz default now()) returns date
        language sql stable return (app.local_time(p_at) - interval '30 hours')::date`);
      try {
        expect(await readShown(client.client)).toMatchObject([{ id: lateMission.id }]);
        await client.client.rpc('note_missions', { p_event_type: 'click', p_campaign_ids: [lateMission.id] });
        expect(await backend.sql('select clicks from ad_campaigns')).toEqual([{ clicks: 1 }]);
      } finally {
        // Restore the function even if a check fails, or all later tests would run with the wrong
        // night.
        await backend.sql(kept);
      }
    });

    test('protects missions of other businesses and rejects invalid values', async () => {
      const { data: own } = await store(mission({ budget_total: 900 }));
      for (const who of [stranger.client, backend.guest()]) {
        // A refused read has no data and a filtered one has an empty list. Both mean that the
        // missions are hidden.
        expect((await who.from('ad_campaigns').select('id')).data ?? []).toEqual([]);
      }
      const [{ id: rival }] = await backend.sql('select id from business_profiles where user_id = $1', [
        stranger.id,
      ]);
      // The first two attempts concern ownership: taking over an existing mission by its id, and
      // creating one for the trader's business. The others break rules for values, with an owner
      // who may otherwise write.
      const refused = [
        store({ ...mission(), id: own.id, business_id: rival }, stranger),
        store(mission(), stranger),
        store(mission({ budget_total: -1 })),
        store(mission({ start_date: day(3), end_date: day(1) })),
        store(mission({ headline: 'x'.repeat(201) })),
      ];
      for (const answer of await Promise.all(refused)) expect(answer.error).not.toBeNull();
    });

    test("removes a fraudulent mission after a report and a moderator's decision", async () => {
      const { data: fraud } = await store(mission());
      const report = { reporter_id: client.id, target_id: fraud.id, target_type: 'mission', reason: 'Other' };
      expect((await client.client.from('reports').insert(report)).error).toBeNull();
      const [queueEntry] = (await admin.client.rpc('get_moderation_queue')).data;
      expect(queueEntry).toMatchObject({ content_type: 'mission', label: 'Late plates · Braai & Co' });
      const decision = { p_type: 'mission', p_id: fraud.id, p_action: 'remove' };
      expect((await admin.client.rpc('moderate_content', decision)).data).toBe(true);
      // The owner tries to activate the mission again. Removal must outlast this, or a moderator's
      // decision would have no effect.
      await trader.client.from('ad_campaigns').update({ status: 'active' }).eq('id', fraud.id);
      expect(await readShown(client.client)).toEqual([]);
    });

    test('lists missions of new accounts last until they are reviewed', async () => {
      await backend.sql('delete from app.quotas');
      const links = ['javascript:alert(1)', 'data:text/html,x', 'braai.example'];
      for (const cta_url of links)
        expect(errorMessage(await store(mission({ cta_url })))).toContain('https://');
      const fresh = mission({ headline: 'Pay here', cta_url: 'http://localhost:8080/profile/stranger' });
      const [{ id: rival }] = await backend.sql('select id from business_profiles where user_id = $1', [
        stranger.id,
      ]);
      // An account counts as new only compared with enough older ones.
      await backend.sql(
        `insert into auth.users (id, email) select gen_random_uuid(), 'older' || n || '@example.com' from generate_series(1, 210) n`,
      );
      // Make everybody except the stranger nine days old, so that the stranger's is the only new
      // account.
      await backend.sql(`update profiles set created_at = now() - interval '9 days' where id <> $1`, [
        stranger.id,
      ]);
      await store(mission({ headline: 'Known' }));
      expect((await store({ ...fresh, business_id: rival }, stranger)).error).toBeNull();
      const headlines = async () => (await readShown(client.client)).map(({ headline }) => headline);
      // The new account's mission is shown at once, but after the known one, and it waits in the
      // moderation queue.
      expect(await headlines()).toEqual(['Known', 'Pay here']);
      const decide = (p_action: string) =>
        admin.client.rpc('moderate_content', { p_type: 'mission', p_id: fresh.id, p_action }).throwOnError();
      const waits = async () =>
        (await admin.client.rpc('get_moderation_queue')).data.some(
          ({ content_id }: { content_id: string }) => content_id === fresh.id,
        );
      expect(await waits()).toBe(true);
      await decide('restore');
      expect([await waits(), await headlines()]).toEqual([false, ['Pay here', 'Known']]);
      // The business's name appears with the mission, so changing it could bring in text that no
      // moderator has seen. The approval therefore ends, and the mission goes last and waits
      // again.
      await stranger.client
        .from('business_profiles')
        .update({ business_name: 'Pay R50 to 082 123 4567' })
        .eq('id', rival)
        .throwOnError();
      expect([await waits(), await headlines()]).toEqual([true, ['Known', 'Pay here']]);
      await decide('restore');
      expect(await headlines()).toEqual(['Pay here', 'Known']);

      // Each report comes from a different user, whose account is made older so that it doesn't
      // count as new.
      const report = async (name: string) => {
        const reporter = await backend.person(name);
        await backend.sql(`update profiles set created_at = now() - interval '9 days' where id = $1`, [
          reporter.id,
        ]);
        await reporter.client
          .from('reports')
          .insert({ target_id: fresh.id, target_type: 'mission', reason: 'Other' })
          .throwOnError();
      };
      for (let index = 0; index < 5; index++) await report(`first_reporter_${index}`);
      expect(await headlines()).toEqual(['Pay here', 'Known']); // the version that the moderator approved
      // A new headline ends the approval too. The mission drops to the last place but stays
      // visible until somebody reports it.
      await stranger.client
        .from('ad_campaigns')
        .update({ headline: 'Pay now' })
        .eq('id', fresh.id)
        .throwOnError();
      expect(await headlines()).toEqual(['Known', 'Pay now']);
      await report('last_reporter');
      // One more report now hides the mission, although five didn't hide the approved version. The
      // next approval brings it back to the first place.
      expect([await waits(), await headlines()]).toEqual([true, ['Known']]);
      await decide('restore');
      expect(await headlines()).toEqual(['Pay now', 'Known']);
    });

    test("updates a mission's link when its owner changes the username", async () => {
      // Only the first link leads to the owner's profile, and it differs from the username in
      // case. The second merely ends in the same word on another site, so it must stay as it is.
      const links = ['https://app.example/profile/Trader', 'https://braai.example/menu/trader', null];
      for (const cta_url of links) await backend.insert('ad_campaigns', mission({ cta_url }));
      const rename = (p_username: string) =>
        trader.client.rpc('update_username', { p_user_id: trader.id, p_username });
      expect((await rename('braai_and_co')).error).toBeNull();
      // Read the links before the name changes back, and compare them afterwards. A failed
      // comparison then can't leave the trader with the wrong username for later tests.
      const storedLinks = await backend.sql('select cta_url from ad_campaigns order by cta_url');
      expect((await rename('trader')).error).toBeNull();
      expect(storedLinks.map(({ cta_url }) => cta_url)).toEqual([
        'https://app.example/profile/braai_and_co',
        ...links.slice(1),
      ]);
    });

    test("links of missions don't reveal hidden users or minors", async () => {
      const own = 'https://app.example/profile/Trader';
      for (const cta_url of [own, 'https://braai.example/menu'])
        await backend.insert('ad_campaigns', mission({ cta_url }));
      // Sorting treats null as the text "null", which comes after "https", so a removed link is
      // always last in the expected lists.
      const led = async () =>
        (await backend.guest().rpc('event_missions', { p_phase: 'pre_event' }))
          .data!.map(({ cta_url }: { cta_url: string | null }) => cta_url)
          .sort();
      const change = (texts: string) =>
        backend.sql(`update profiles set ${texts} where id = $1`, [trader.id]);
      expect(await led()).toEqual([own, 'https://braai.example/menu']);
      // Each pair hides the owner and shows them again, so the second reason is tested alone. The
      // mission itself stays visible and only its link to the profile disappears.
      for (const [hidingChange, showingChange] of [
        ["identity_mode = 'ghost'", "identity_mode = 'public'"],
        ["birth_date = now() - interval '15 years'", "birth_date = now() - interval '30 years'"],
      ]) {
        await change(hidingChange);
        expect(await led()).toEqual(['https://braai.example/menu', null]);
        await change(showingChange);
      }
    });

    test("hides missions and surveys while their owner's account is being deleted", async () => {
      await backend.sql('delete from surveys');
      const owner = await backend.person('sold_it');
      const business_id = await backend.insert('business_profiles', {
        user_id: owner.id,
        business_name: 'Sold',
        store_enabled: true,
        phone: '082 555 0101',
      });
      await backend.insert('business_page_blocks', { business_id, block_type: 'contact' });
      await store(mission({ business_id }), owner);
      await backend.insert('surveys', {
        author_id: owner.id,
        question: 'Still hungry?',
        answer_type: 'text',
      });
      // Counts what others can see of the owner: a mission, a survey, the business with its phone
      // number, and a page block. The surveys were deleted at the start so that exactly one can
      // appear.
      const readVisible = async () => [
        (await readShown(client.client)).length,
        (await client.client.rpc('next_survey')).data.length,
        (await backend.guest().from('business_profiles').select('phone').eq('id', business_id)).data!.length,
        (await backend.guest().from('business_page_blocks').select('id').eq('business_id', business_id)).data!
          .length,
      ];
      expect(await readVisible()).toEqual([1, 1, 1, 1]);
      await owner.client.rpc('request_deletion', { p_user_id: owner.id });
      expect(await readVisible()).toEqual([0, 0, 0, 0]);
      // Keeping the account must bring everything back, so the request may only hide these rows
      // and not delete them.
      await owner.client.rpc('keep_account', { p_user_id: owner.id });
      expect(await readVisible()).toEqual([1, 1, 1, 1]);
    });

    test('app and database use the same names for cities', async () => {
      const { TOWNS } = await import('../../src/core/towns');
      const { canonicalCity, CITY_ALIASES } = await import('../../src/data/business/targetingOptions');
      const names = [...TOWNS.map(({ name }) => name), ...Object.keys(CITY_ALIASES), ' SOWETO '];
      const keys = await backend.sql('select app.city_key(name) as key from unnest($1::text[]) name', [
        names,
      ]);
      // The app and the database each have their own version of this rule. If they differed, a
      // mission could target a city under a name that the database doesn't match.
      expect(keys.map(({ key }) => key)).toEqual(names.map(canonicalCity));
      // Users also search for these names. Soweto is a suburb, and "PE" would match every "people".
      const others = Object.keys(CITY_ALIASES).filter((name) => !['soweto', 'pe'].includes(name));
      const unknown = await backend.sql(
        `select name from unnest($1::text[]) name where app.city_search_text(initcap(app.city_key(name))) not ilike '%' || name || '%'`,
        [others],
      );
      expect(unknown).toEqual([]);
    });
  });

  describe('surveys', () => {
    const question = (more: object = {}) => ({
      id: randomUUID(),
      question: 'What must be on the fire?',
      options: ['Wors', 'Lamb', 'Mielies'],
      ...more,
    });
    const createSurvey = async (more: object = {}, who = trader) => {
      const row = question(more);
      expect((await who.client.from('surveys').insert(row)).error).toBeNull();
      return row.id;
    };
    // There is one row per survey and user, so a second answer updates the first. The select
    // returns the answer that is stored afterwards, which may differ from the one sent.
    const answer = (who: Person, survey_id: string, surveyAnswer: string[], skipped = false) =>
      who.client
        .from('survey_responses')
        .upsert(
          { survey_id, user_id: who.id, answer: surveyAnswer, skipped },
          { onConflict: 'survey_id,user_id' },
        )
        .select('answer');
    const next = async (who: Person) =>
      (await who.client.rpc('next_survey')).data!.map(({ id }: { id: string }) => id);
    const results = async (who: Person, id: string) =>
      (await who.client.rpc('my_surveys')).data!.find((row: { id: string }) => row.id === id);
    // Moves all answers 21 hours back, which is enough for the next survey to be offered without
    // waiting.
    const aDayLater = () =>
      backend.sql(`update survey_responses set answered_at = answered_at - interval '21 hours'`);
    beforeEach(() => backend.sql('delete from surveys'));

    test('show minors only general multiple-choice questions', async () => {
      // A birthday on 1 January makes the user 14 on every day of the year.
      const kid = await backend.person('asked_kid', { birth_date: `${new Date().getFullYear() - 14}-01-01` });
      const open = await createSurvey();
      const others = [
        await createSurvey({ answer_type: 'text', options: [], question: 'Which school is yours?' }),
        await createSurvey({ audience: { age_min: 13, age_max: 17 } }),
      ];
      // The minor gets neither the text question nor the one for ages 13 to 17, although the
      // latter names their age. The client gets all three, so that age range doesn't limit who
      // sees it.
      expect([await next(kid), (await next(client)).sort()]).toEqual([[open], [open, ...others].sort()]);
    });

    test('are hidden between blocked users and protect minors from strangers', async () => {
      const [kid, friend, foe] = await Promise.all(
        ['asking_kid', 'friend_of_kid', 'foe'].map((name) =>
          backend.person(
            name,
            name === 'asking_kid' ? { birth_date: `${new Date().getFullYear() - 14}-01-01` } : {},
          ),
        ),
      );
      const textSurvey = await createSurvey({ answer_type: 'text', options: [], question: 'Any tips?' }, kid);
      const choice = await createSurvey({}, kid);
      // The minor follows the friend, and this is what separates the friend from a stranger. Only
      // the friend gets the minor's text question, while the stranger still gets the one with
      // choices.
      await kid.client
        .from('follows')
        .insert({ follower_id: kid.id, following_id: friend.id })
        .throwOnError();
      await kid.client.from('user_blocks').insert({ blocker_id: kid.id, blocked_id: foe.id }).throwOnError();
      expect([(await next(friend)).length, await next(foe), await next(stranger)]).toEqual([2, [], [choice]]);
      const isTaken = async (who: Person, id: string, surveyAnswer: string) =>
        !(await answer(who, id, [surveyAnswer])).error;
      // Answers go straight to the table here, without asking for the next survey. The same rules
      // must hold there, since anybody who knows an id could send an answer.
      expect([
        await isTaken(stranger, textSurvey, 'Which school?'),
        await isTaken(friend, textSurvey, 'Salt it late'),
        await isTaken(foe, choice, 'Wors'),
        await isTaken(stranger, choice, 'Wors'),
      ]).toEqual([false, true, false, true]);
    });

    test('accept and reward one anonymous answer per user and day', async () => {
      const reader = await backend.person('reader');
      const [first, second] = [await createSurvey({ reward_xp: 20 }), await createSurvey({ reward_xp: 20 })];
      expect([await next(reader), await next(trader)]).toEqual([[first, second], []]);
      // Skipping uses up the day's survey but earns nothing. The author is never asked their own
      // questions.
      await answer(reader, first, [], true);
      expect([await next(reader), (await profile(reader)).xp]).toEqual([[], 0]);
      await aDayLater();
      expect(await next(reader)).toEqual([second]);
      await answer(reader, first, ['Lamb']);
      await answer(reader, first, ['Wors']);
      // A delayed "Not now" doesn't overwrite an answer.
      expect((await answer(reader, first, [], true)).data).toEqual([{ answer: ['Wors'] }]);
      await answer(reader, second, ['Wors']);
      // A changed answer and a second survey on the same day bring no further reward, so the total
      // stays at 20 and not 40 or more.
      expect((await profile(reader)).xp).toBe(20);
      await answer(client, first, ['Wors']);
      await answer(admin, first, ['Mielies']);
      await answer(stranger, first, [], true);
      // Two users chose Wors and the admin chose Mielies, which makes three answers. The
      // stranger's skip isn't counted, and the option Lamb without votes isn't listed.
      expect(await results(trader, first)).toMatchObject({
        answers: 3,
        results: [
          { answer: 'Wors', votes: 2 },
          { answer: 'Mielies', votes: 1 },
        ],
      });
      expect(await results(reader, first)).toBeUndefined();
      // The author can't read who answered, and other users can't read whom a survey targets.
      expect((await trader.client.from('survey_responses').select('user_id')).data).toEqual([]);
      expect((await client.client.from('surveys').select('audience')).data).toEqual([]);
    });

    test.each<[string, object, string[]]>([
      ['that is not an option', {}, ['Chips']],
      ['given 99 times', { answer_type: 'multi' }, Array(99).fill('Wors')],
      ['given twice', { answer_type: 'multi' }, ['Wors', 'Wors']],
      ['with two choices instead of one', {}, ['Wors', 'Lamb']],
      ['without text', { answer_type: 'text', options: [] }, [' ']],
      ['over 280 characters', { answer_type: 'text', options: [] }, ['x'.repeat(281)]],
      ['to a paused survey', { is_active: false }, ['Wors']],
      ['to an expired survey', { expires_at: '2026-01-01' }, ['Wors']],
    ])('reject an answer %s', async (_, survey, surveyAnswer) => {
      const id = await createSurvey(survey);
      expect((await answer(client, id, surveyAnswer)).error).not.toBeNull();
      // Authors can't answer their own survey, even with a choice that would be valid.
      expect((await answer(trader, id, ['Wors'])).error).not.toBeNull();
      expect(await backend.sql('select from survey_responses where survey_id = $1', [id])).toEqual([]);
    });

    // Links are refused in questions and in options. " yes " counts as a repeat of "Yes", since
    // spaces and case don't make a different option. The text question fails because it still has
    // the default options.
    test.each([
      { question: 'Win at www.prizes.example now?' },
      { options: ['Yes', 'See bit.ly/win'] },
      { options: ['Yes', ' yes '] },
      { options: ['Yes'] },
      { options: ['Yes', 'x'.repeat(61)] },
      { answer_type: 'text' },
      { audience: { cities: ['x'.repeat(5000)] } },
      { reward_xp: 5000 },
    ])('reject the question %j', async (more) => {
      expect((await trader.client.from('surveys').insert(question(more))).error).not.toBeNull();
    });

    test('targeted surveys hide their results until ten users have answered', async () => {
      const id = await createSurvey({ audience: { surnames: ['Khumalo'], match_mode: 'all' } });
      // Adds answers directly for the first users by id. Repeated calls skip existing rows, so
      // fill(10) after fill(9) adds just one.
      const fill = (count: number) =>
        backend.sql(
          `insert into survey_responses (survey_id, user_id, answer)
           select $1, id, '{Wors}' from profiles where id <> $2 order by id limit $3 on conflict do nothing`,
          [id, trader.id, count],
        );
      await Promise.all(Array.from({ length: 10 }, (_, index) => backend.person(`khumalo${index}`)));
      await fill(9);
      // The number of answers is hidden along with the results. In a small group chosen by
      // surname, even a few votes could reveal who gave them.
      expect(await results(trader, id)).toMatchObject({ answers: null, results: [] });
      await fill(10);
      expect(await results(trader, id)).toMatchObject({ answers: 10, results: [{ votes: 10 }] });
    });

    test('rotate the authors, even after some of their surveys were answered', async () => {
      const surveyIds = [];
      for (let at = 0; at < 5; at++) surveyIds.push(await createSurvey());
      const [only] = [await createSurvey({}, stranger)];
      // Authors take turns, so the stranger's only survey comes second, before the trader's other
      // four.
      expect((await next(client)).slice(0, 3)).toEqual([surveyIds[0], only, surveyIds[1]]);
      await answer(client, surveyIds[0], ['Wors']);
      await aDayLater();
      // The trader already had a turn with the answered survey, so the stranger is next. An order
      // that ignored past answers would start with the trader again.
      expect((await next(client))[0]).toBe(only);
      await client.client.from('user_blocks').insert({ blocker_id: client.id, blocked_id: stranger.id });
      expect(await next(client)).not.toContain(only);
      await client.client.from('user_blocks').delete().eq('blocker_id', client.id);
    });

    test('can be reported and are removed by a moderator', async () => {
      const id = await createSurvey();
      const report = { reporter_id: client.id, target_id: id, target_type: 'question', reason: 'Other' };
      expect((await client.client.from('reports').insert(report)).error).toBeNull();
      const [queueEntry] = (await admin.client.rpc('get_moderation_queue')).data;
      expect(queueEntry).toMatchObject({
        content_type: 'question',
        label: 'What must be on the fire? · Wors · Lamb · Mielies',
      });
      await admin.client.rpc('moderate_content', { p_type: 'question', p_id: id, p_action: 'remove' });
      // The author tries to undo the removal. The survey must stay hidden, refuse answers sent
      // directly, and still tell its author that it was taken down.
      await trader.client.from('surveys').update({ is_active: true, is_taken_down: false }).eq('id', id);
      expect(await next(client)).toEqual([]);
      expect((await answer(client, id, ['Wors'])).error).not.toBeNull();
      expect(await results(trader, id)).toMatchObject({ is_taken_down: true });
    });
  });
});
