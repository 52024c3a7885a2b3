import { muteConsoleErrors, notificationsOf, testBackend, waitUntil } from '../../core/backend/testing';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;

let me: Person;
let other: Person;
let event: string;

beforeAll(async () => {
  const { backend, app } = world;
  me = await backend.person('thandi');
  other = await backend.person('sipho');
  [{ id: event }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Kwela night', app.today()) returning id`,
    [other.id],
  );
  await app.signIn(me);
});
afterEach(() => jest.restoreAllMocks());

describe('notifications', () => {
  test('notifies a new team member once, even after a lost response', async () => {
    const { EventRoles } = await import('../events/eventRoles');
    const { dropResponses } = await import('../../core/backend/testing');
    const { backend, app } = world;
    muteConsoleErrors();
    await app.signIn(other);
    const real = globalThis.fetch;
    const lose = {
      // The connection is lost right after the role has been stored.
      scanner() {
        globalThis.fetch = async (...request) => {
          const response = await real(...request);
          globalThis.fetch = async () => {
            throw new TypeError('Network request failed');
          };
          return response;
        };
      },
      co_host: () => dropResponses('event_roles', 3),
    };
    for (const role of ['scanner', 'co_host'] as const) {
      const helper = await backend.person(`helping_${role}`);
      await helper.client
        .from('event_rsvps')
        .insert({ event_id: event, user_id: helper.id, status: 'going' });
      lose[role]();
      expect(await EventRoles.assign(event, helper.id, role)).toMatchObject({ isStored: true });
      globalThis.fetch = real;
      const notices = () => notificationsOf(backend, helper, 'event_role');
      expect(await waitUntil(notices, (all) => all.length)).toHaveLength(1);
      await new Promise((resolve) => setTimeout(resolve, 700));
      expect(await notices()).toHaveLength(1);
    }
    await app.signIn(me);
  });

  test("announces today's events once unless the user is there already", async () => {
    const { NotificationService } = await import('./notificationService');
    await world.backend.sql('update events set event_date = app.today() where id = $1', [event]);
    await me.client.from('event_rsvps').insert({ event_id: event, user_id: me.id, status: 'maybe' });
    for (const table of ['live_checkins', 'event_checkins']) {
      const [{ id }] = await world.backend.sql(
        `insert into events (author_id, title, event_date) values ($1, 'Choir', app.today()) returning id`,
        [other.id],
      );
      await me.client.from('event_rsvps').insert({ event_id: id, user_id: me.id, status: 'going' });
      await world.backend.sql(`insert into ${table} (event_id, user_id) values ($1, $2)`, [id, me.id]);
    }
    await NotificationService.sendEventDayNotifications(me.id);
    await NotificationService.sendEventDayNotifications(me.id);
    expect(await notificationsOf(world.backend, me, 'event_day')).toMatchObject([
      { body: 'Kwela night is happening today. Check in when you arrive!', event_id: event, actor_id: null },
    ]);
  });

  test('lists notifications live, marks them as read and counts them', async () => {
    const { NotificationManager } = await import('./notificationManager');
    const received: any[] = [];
    const { ownNotifications } = await import('./ownNotifications');
    const end = ownNotifications.watch(me.id, { onRow: (notice) => received.push(notice) });
    await world.app.listening();
    await other.client.rpc('send_notification', { p_type: 'profile_view', p_subject_id: me.id });
    const notification = await waitUntil(() => received.find(({ type }) => type === 'profile_view'));
    end();
    const [newest] = (await NotificationManager.fetch(me.id, 1)) ?? [];
    expect(newest).toMatchObject({ id: notification.id, read: false, actor: { username: 'sipho' } });
    const unread = await NotificationManager.getUnreadCount(me.id);
    // Opening a notification wakes the app, whose first request often uses a dead connection.
    muteConsoleErrors();
    (await import('../../core/backend/testing')).dropResponses('notifications');
    expect(await NotificationManager.markRead(newest.id)).toBe(true);
    expect(await NotificationManager.getUnreadCount(me.id)).toBe((unread ?? 0) - 1);
    expect(await NotificationManager.markAllRead(me.id)).toBe(true);
    expect(await NotificationManager.getUnreadCount(me.id)).toBe(0);
    await me.client.rpc('send_notification', { p_type: 'profile_view', p_subject_id: other.id });
    const [foreign] = await notificationsOf(world.backend, other, 'profile_view');
    expect(await NotificationManager.markRead(foreign.id)).toBe(false);
  });

  test('sends a digest of missed nearby events once a week', async () => {
    const { maybeSendMissedDigest } = await import('./missedDigest');
    const { LocationService } = await import('../../device/place/locationService');
    const { storage } = await import('../../core/store/storage');
    const post = (title: string, lon: number, vibes: number) =>
      world.backend.sql(
        `insert into events (author_id, title, event_date, lat, lon, vibe_count)
         values ($1, $2, app.today() - 2, -26.2, $3, $4) returning id`,
        [other.id, title, lon, vibes],
      );
    await post('Far away', 28.4, 9);
    await post('Braai', 28.05, 1);
    await post('Jazz', 28.06, 5);
    const [{ id: festival }] = await post('Still on', 28.05, 8);
    await world.backend.sql('update events set end_date = app.today() + 1 where id = $1', [festival]);
    const [{ id: attendedId }] = await post('Been there', 28.05, 7);
    await world.backend.sql('insert into event_stamps (event_id, user_id) values ($1, $2)', [
      attendedId,
      me.id,
    ]);
    const blocked = await world.backend.person('blocked');
    await world.backend.insert('user_blocks', { blocker_id: me.id, blocked_id: blocked.id });
    const [{ id: theirs }] = await post('Of somebody blocked', 28.05, 20);
    await world.backend.sql('update events set author_id = $1 where id = $2', [blocked.id, theirs]);
    jest.spyOn(LocationService, 'isAllowed').mockResolvedValue(true);
    const position = jest.spyOn(LocationService, 'requestAndGet').mockResolvedValue(null);
    await maybeSendMissedDigest(me);
    position.mockResolvedValue({ lat: -26.2, lon: 28.05 });
    await maybeSendMissedDigest(me);
    expect(await notificationsOf(world.backend, me, 'missed_digest')).toEqual([]); // new user
    await world.backend.sql(`update profiles set created_at = now() - interval '8 days' where id = $1`, [
      me.id,
    ]);
    await storage.remove('@zuzez_missed_digest_v1');
    // If the attended events can't be read, no digest is sent and the weekly interval doesn't start.
    const request = globalThis.fetch;
    const fetchMock = jest
      .spyOn(globalThis, 'fetch')
      .mockImplementation(async (url, init) =>
        String(url).includes('event_stamps') ? new Response('', { status: 400 }) : request(url, init),
      );
    await maybeSendMissedDigest(me);
    fetchMock.mockRestore();
    expect(await notificationsOf(world.backend, me, 'missed_digest')).toEqual([]);
    await maybeSendMissedDigest(me);
    await maybeSendMissedDigest(me);
    expect(await notificationsOf(world.backend, me, 'missed_digest')).toMatchObject([
      { title: 'You missed 2 yolvs near you', body: expect.stringMatching(/^Including Jazz\. Check/) },
    ]);
  });
});
