import { testBackend, twoAtDerby } from '../../core/backend/testing';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;

let me: Person;
let other: Person;
let event: string;

const hush = () => jest.spyOn(console, 'error').mockImplementation(() => {});
const as = (person: Person) => world.app.signIn(person);

beforeAll(async () => {
  ({ me, other, event } = await twoAtDerby(world.backend));
});
beforeEach(() => as(me));
afterEach(() => jest.restoreAllMocks());

test('business: campaigns, their figures, partners; and statistics for screens', async () => {
  const { CampaignManager } = await import('./campaignManager');
  const { EcosystemManager } = await import('./ecosystemManager');
  const { AnalyticsManager } = await import('./analyticsManager');
  const [mine, theirs] = await Promise.all(
    [me, other].map(async ({ id }) => {
      const [row] = await world.backend.sql(
        `insert into business_profiles (id, user_id, business_name) values ($1, $2, 'Shop') returning id`,
        [`shop-${id}`, id],
      );
      return row.id as string;
    }),
  );
  const [{ id: campaign }] = await world.backend.sql(
    `insert into ad_campaigns (business_id, name) values ($1, 'Summer') returning id`,
    [mine],
  );
  expect(await CampaignManager.updateStatus(campaign, 'active')).toBe(true);
  await world.backend
    .guest()
    .from('campaign_analytics')
    .insert({ campaign_id: campaign, event_type: 'click' });
  expect(await CampaignManager.getPerformance(mine)).toMatchObject([{ event_type: 'click' }]);
  expect(await CampaignManager.fetchForBusiness(mine)).toMatchObject([{ status: 'active', clicks: 1 }]);
  expect(await EcosystemManager.requestPartnership(mine, theirs, 'ecosystem')).toBe(true);
  expect(await EcosystemManager.fetchPartners(mine)).toMatchObject([{ status: 'pending', partner: null }]);
  await world.backend.sql(`update business_partnerships set status = 'active'`);
  expect(await EcosystemManager.fetchPartners(mine)).toMatchObject([
    { status: 'active', partner: { business_name: 'Shop' } },
  ]);
  hush();
  expect(await EcosystemManager.requestPartnership(theirs, mine)).toBe(false);

  const answer = { event_id: event, user_id: other.id };
  await other.client.from('event_rsvps').insert({ ...answer, status: 'going' });
  await other.client.from('event_vibes').insert(answer);
  await other.client.from('live_checkins').insert(answer);
  expect(await AnalyticsManager.getEventStats(event)).toMatchObject({
    vibes: 1,
    going: 1,
    conversionRate: 100,
  });
  expect(await AnalyticsManager.getProfileStats(me.id)).toMatchObject({ yolvCount: 1, followerCount: 0 });
  expect(await AnalyticsManager.getProviderStats(me.id)).toMatchObject({
    totalBookings: 0,
    avgRating: '0.0',
  });
  expect((await AnalyticsManager.getWeeklyActivity(me.id)).reduce((a, b) => a + b)).toBe(1);
});
