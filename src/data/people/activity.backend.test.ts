import { addMatchWithTwoUsers, notificationsOf, testBackend, waitUntil } from '../../core/backend/testing';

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

test("lists the user's activity live and the actions of followed people", async () => {
  const { ActivityFeedManager, summarizeCrewActivity } = await import('./activityFeedManager');
  expect(await ActivityFeedManager.fetchActivity(me.id)).toEqual([]);
  await other.client.from('event_rsvps').insert({ event_id: event, user_id: other.id, status: 'going' });
  const onEntry = jest.fn();
  const end = ActivityFeedManager.subscribe(me.id, onEntry);
  await world.app.listening();
  await other.client.from('event_vibes').insert({ event_id: event, user_id: other.id });
  await waitUntil(() => onEntry.mock.calls.length);
  end();
  const [newest, ...older] = await ActivityFeedManager.fetch(me.id);
  expect(newest).toMatchObject({ action_type: 'vibe_sent', actor_username: 'sipho', read: false });
  expect(await ActivityFeedManager.fetch(me.id, { afterId: newest.id })).toEqual(older);
  expect(await ActivityFeedManager.unreadCount(me.id)).toBe(older.length + 1);
  await ActivityFeedManager.markAllRead(me.id);
  expect(await ActivityFeedManager.unreadCount(me.id)).toBe(0);

  // Entries must show a changed name and disappear when the RSVP is changed.
  const updateRsvp = (status: string) =>
    other.client.from('event_rsvps').update({ status }).match({ event_id: event, user_id: other.id });
  await other.client.rpc('send_notification', { p_type: 'profile_view', p_subject_id: me.id });
  expect(
    (await other.client.from('profiles').update({ username: 'sipho_m' }).eq('id', other.id)).error,
  ).toBeNull();
  await updateRsvp('maybe');
  const now = await ActivityFeedManager.fetch(me.id);
  expect(now.map(({ action_type, actor_username }) => [action_type, actor_username])).toEqual([
    ['vibe_sent', 'sipho_m'],
  ]);
  const [{ title }] = await notificationsOf(world.backend, me, 'profile_view');
  expect(title).toBe('sipho_m viewed your profile');
  await updateRsvp('going');
  // A name changed in ghost mode appears once the user leaves ghost mode.
  const change = (fields: object) =>
    other.client.from('profiles').update(fields).eq('id', other.id).throwOnError();
  await change({ identity_mode: 'ghost' });
  await change({ username: 'sipho_x' });
  await change({ identity_mode: 'public' });
  expect((await ActivityFeedManager.fetch(me.id))[0].actor_username).toBe('sipho_x');
  await world.backend.sql(`update events set title = 'Cup final' where id = $1`, [event]);
  expect((await ActivityFeedManager.fetch(me.id))[0].target_title).toBe('Cup final');
  await world.backend.sql(`update events set title = 'Derby' where id = $1`, [event]);
  await change({ username: 'sipho_m' });

  await me.client.from('follows').insert({ follower_id: me.id, following_id: other.id });
  await other.client.from('live_checkins').insert({ event_id: event, user_id: other.id });
  const { liveNow, activity } = summarizeCrewActivity(
    (await ActivityFeedManager.fetchActivity(me.id))!,
    40,
    new Date(),
  );
  expect(liveNow).toMatchObject([{ actor: { username: 'sipho_m' }, event: { title: 'Derby' } }]);
  expect(activity.map(({ type }) => type).sort()).toEqual(['checkin', 'rsvp', 'vibe']);
});
