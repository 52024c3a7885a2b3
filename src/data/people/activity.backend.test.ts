import { testBackend, twoAtDerby, until } from '../../core/backend/testing';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;

let me: Person;
let other: Person;
let event: string;

const as = (person: Person) => world.app.signIn(person);

beforeAll(async () => {
  ({ me, other, event } = await twoAtDerby(world.backend));
});
beforeEach(() => as(me));
afterEach(() => jest.restoreAllMocks());

test('activity: the own inbox, live, and what followed people do', async () => {
  const { ActivityFeedManager, crewActivity } = await import('./activityFeedManager');
  expect(await ActivityFeedManager.fetchActivity(me.id)).toEqual([]);
  await other.client.from('event_rsvps').insert({ event_id: event, user_id: other.id, status: 'going' });
  const heard = jest.fn();
  const end = ActivityFeedManager.subscribe(me.id, heard);
  await world.app.listening();
  await other.client.from('event_vibes').insert({ event_id: event, user_id: other.id });
  await until(() => heard.mock.calls.length);
  end();
  const [newest, ...older] = await ActivityFeedManager.fetch(me.id);
  expect(newest).toMatchObject({ action_type: 'vibe_sent', actor_username: 'sipho', read: false });
  expect(await ActivityFeedManager.fetch(me.id, { afterId: newest.id })).toEqual(older);
  expect(await ActivityFeedManager.unreadCount(me.id)).toBe(older.length + 1);
  await ActivityFeedManager.markAllRead(me.id);
  expect(await ActivityFeedManager.unreadCount(me.id)).toBe(0);

  await me.client.from('follows').insert({ follower_id: me.id, following_id: other.id });
  await other.client.from('live_checkins').insert({ event_id: event, user_id: other.id });
  const { liveNow, activity } = crewActivity((await ActivityFeedManager.fetchActivity(me.id))!, 40);
  expect(liveNow).toMatchObject([{ actor: { username: 'sipho' }, event: { title: 'Derby' } }]);
  expect(activity.map(({ type }) => type).sort()).toEqual(['checkin', 'rsvp', 'vibe']);
});
