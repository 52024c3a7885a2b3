import { addMatchWithTwoUsers, muteConsoleErrors, testBackend } from '../../core/backend/testing';
import { newId } from '../../core/text/ids';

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

test('stores campaigns and partnerships and reads their statistics', async () => {
  const { BusinessManager } = await import('./businessManager');
  const { CampaignManager } = await import('./campaignManager');
  const { EcosystemManager } = await import('./ecosystemManager');
  const { AnalyticsManager } = await import('./analyticsManager');
  const texts = {
    business_name: 'Shop',
    business_type: 'Shisanyama',
    tagline: '',
    description: '',
    website: '',
    phone: '',
  };
  expect(await BusinessManager.read(me.id)).toBeNull();
  expect(await BusinessManager.open(me.id, texts)).toBe(true);
  expect(await BusinessManager.open(me.id, { ...texts, tagline: 'Fire is on' })).toBe(true);
  const business = (await BusinessManager.read(me.id))!;
  expect(business).toMatchObject({ tagline: 'Fire is on', campaigns: [], segments: [], partners: [] });
  const theirs = `shop-${other.id}`;
  await world.backend.sql(
    `insert into business_profiles (id, user_id, business_name) values ($1, $2, 'Theirs')`,
    [theirs, other.id],
  );

  const mission = {
    id: newId(),
    business_id: business.id,
    name: 'Summer',
    campaign_type: 'event_promo',
    headline: 'Late plates',
    subline: '',
    cta_text: 'Learn More',
    cta_url: null,
    budget_total: 0,
    start_date: null,
    end_date: null,
    status: 'draft',
    targeting: { event_phases: ['pre_event'] },
  };
  expect(await CampaignManager.save([mission])).toMatchObject([{ name: 'Summer', impressions: 0 }]);
  expect(await CampaignManager.save([{ ...mission, name: 'Summer nights' }])).toHaveLength(1);
  expect(await CampaignManager.readForPhase('pre_event')).toEqual([]);
  expect(await CampaignManager.updateStatus(mission.id, 'active')).toBe(true);
  await as(other);
  expect(await CampaignManager.readForPhase('pre_event')).toMatchObject([{ id: mission.id }]);
  expect(await CampaignManager.note('click', [mission.id])).toBe(true);
  await as(me);
  expect((await CampaignManager.readWeek())?.at(-1)).toMatchObject({ impressions: 0, clicks: 1 });

  // Insert the missions in one request and check that the order stays the same when one is paused.
  const offers = ['Before', 'In', 'Post'].map((name) => ({ ...mission, id: newId(), name }));
  await CampaignManager.save(offers);
  await CampaignManager.updateStatus(offers[0]!.id, 'paused');
  const names = (await BusinessManager.read(me.id))!.campaigns.map(({ name }) => name);
  expect(names).toEqual(['Before', 'In', 'Post', 'Summer nights']);
  await world.backend.sql('delete from ad_campaigns where id <> $1', [mission.id]);

  expect(await EcosystemManager.requestPartnership(business.id, theirs, 'ecosystem')).toBe(true);
  expect(await BusinessManager.read(me.id)).toMatchObject({
    campaigns: [{ name: 'Summer nights', status: 'active', clicks: 1 }],
    partners: [{ status: 'pending', partner: null }],
  });
  await world.backend.sql(`update business_partnerships set status = 'active'`);
  expect(await BusinessManager.read(me.id)).toMatchObject({
    partners: [{ status: 'active', partner: { business_name: 'Theirs' } }],
  });
  muteConsoleErrors();
  expect(await EcosystemManager.requestPartnership(theirs, business.id)).toBe(false);

  const eventAndUser = { event_id: event, user_id: other.id };
  await other.client.from('event_rsvps').insert({ ...eventAndUser, status: 'going' });
  await other.client.from('event_vibes').insert(eventAndUser);
  await other.client.from('live_checkins').insert(eventAndUser);
  expect(await AnalyticsManager.getEventStats(event)).toMatchObject({
    vibes: 1,
    going: 1,
    conversionRate: 100,
  });
  // A later block must not remove the booking from the statistics.
  await world.backend.insert('service_bookings', { client_id: other.id, provider_id: me.id });
  await world.backend.insert('user_blocks', { blocker_id: other.id, blocked_id: me.id });
  expect(await AnalyticsManager.getProviderStats(me.id)).toMatchObject({
    totalBookings: 1,
    avgRating: '0.0',
  });
  expect((await AnalyticsManager.getWeeklyActivity(me.id)).reduce((a, b) => a + b)).toBe(1);
  await world.backend.insert('events', { author_id: me.id, title: 'Rained off', status: 'cancelled' });
  expect(await AnalyticsManager.getProfileStats(me.id)).toMatchObject({ yolvCount: 1, followerCount: 0 });
});

test('keeps a moved block in place and restores a deleted one', async () => {
  const { StoreManager } = await import('./storeManager');
  const owner = await world.backend.person('nomsa');
  await as(owner);
  const business_id = `store-${owner.id}`;
  await world.backend.insert('business_profiles', {
    id: business_id,
    user_id: owner.id,
    business_name: 'Fire',
  });
  const block = { id: newId(), business_id, block_type: 'text', position: 3, config: {}, visible: true };
  const save = (content: string) => StoreManager.save({ ...block, config: { content } });
  expect(await save('Pap')).toEqual({ content: 'Pap' });
  await world.backend.sql('update business_page_blocks set position = 5 where id = $1', [block.id]);
  expect(await save('Pap at six')).toBeTruthy();
  expect(await StoreManager.read(business_id)).toMatchObject([
    { position: 5, config: { content: 'Pap at six' } },
  ]);
  await StoreManager.remove(block.id);
  expect(await save('Pap at seven')).toBeTruthy();
  expect(await StoreManager.read(business_id)).toMatchObject([{ position: 3 }]);
});

test('merges changes of two devices instead of overwriting them', async () => {
  const [{ BusinessManager }, { CampaignManager }, { StoreManager }] = await Promise.all([
    import('./businessManager'),
    import('./campaignManager'),
    import('./storeManager'),
  ]);
  const owner = await world.backend.person('zanele');
  await as(owner);
  const business_id = `two-${owner.id}`;
  await world.backend.insert('business_profiles', {
    id: business_id,
    user_id: owner.id,
    business_name: 'Fire',
  });
  expect(await BusinessManager.change(owner.id, { tagline: 'Late' })).toBe(true);
  await BusinessManager.change(owner.id, { business_name: 'Fire & Co' });
  expect(await BusinessManager.read(owner.id)).toMatchObject({ business_name: 'Fire & Co', tagline: 'Late' });

  const start = { event_phases: ['pre_event'], demographics: { age_min: '18' } };
  const id = await world.backend.insert('ad_campaigns', { business_id, name: 'Pap', targeting: start });
  const change = (changes: object) =>
    CampaignManager.change(id, { targeting: { ...start, ...changes } }, { targeting: start });
  await change({ event_phases: ['post_event'] });
  expect(await change({ demographics: { age_min: '25' } })).toMatchObject([
    { targeting: { event_phases: ['post_event'], demographics: { age_min: '25' } } },
  ]);

  const config = { headline: 'Pap', tagline: '' };
  const block = { id: newId(), business_id, block_type: 'hero', position: 0, config, visible: true };
  await StoreManager.save(block);
  await StoreManager.save({ ...block, config: { ...config, tagline: 'At six' } }, config);
  expect(await StoreManager.save({ ...block, config: { ...config, headline: 'Wors' } }, config)).toEqual({
    headline: 'Wors',
    tagline: 'At six',
  });
});
