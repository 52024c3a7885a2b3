import { randomUUID } from 'node:crypto';
import { dropResponses, testBackend, waitUntil } from '../../../core/backend/testing';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;
let me: Person;
let host: Person;

const post = async (title: string, values: Record<string, unknown> = {}): Promise<string> => {
  const row: Record<string, unknown> = {
    author_id: host.id,
    title,
    // Some tests check in half an hour ago, which is yesterday just after midnight. The second day of an
    // event begins at 5 a.m., so this still counts as one night.
    event_date: new Date(Date.now() - 3_600_000),
    venue_name: 'Kitcheners',
    ...values,
  };
  const columns = Object.keys(row);
  const [{ id }] = await world.backend.sql(
    `insert into events (${columns}) values (${columns.map((_, index) => `$${index + 1}`)}) returning id`,
    Object.values(row),
  );
  return id;
};
const profileOf = async ({ id }: Person) =>
  (await world.backend.sql('select * from profiles where id = $1', [id]))[0];
const touchDowns = (eventId: string) =>
  world.backend.sql('select * from live_checkins where event_id = $1', [eventId]);

/** Simulates a lost connection, or one response for all requests. */
async function withoutConnection<T>(run: () => Promise<T>, createResponse?: () => Response): Promise<T> {
  const fetchMock = jest.spyOn(globalThis, 'fetch').mockImplementation(async () => {
    if (createResponse) return createResponse();
    throw new TypeError('fetch failed');
  });
  try {
    return await run();
  } finally {
    fetchMock.mockRestore();
  }
}

beforeEach(() => jest.spyOn(console, 'error').mockImplementation(() => {}));
beforeAll(async () => {
  me = await world.backend.person('thandi');
  host = await world.backend.person('dj_sipho');
  await world.app.signIn(me);
});

test('stores, rewards and announces a Touch Down only once', async () => {
  const { CheckInManager } = await import('./checkInManager');
  const id = await post('Amapiano night', { lat: -26.2, lon: 28.05 });
  expect(await CheckInManager.getLiveAttendees(id)).toEqual([]);
  expect(await CheckInManager.hasCheckedIn(id, me.id)).toBe(false);
  const taps = [1, 2].map(() => CheckInManager.touchDown(id, me.id, { lat: -26.2041, lon: 28.0473 }));
  expect(await Promise.all(taps)).toEqual([true, true]);
  expect(await CheckInManager.hasCheckedIn(id, me.id)).toBe(true);
  expect(await CheckInManager.getLiveAttendees(id)).toMatchObject([{ profiles: { username: 'thandi' } }]);
  const { readPresence } = await import('../night/presence');
  expect(await readPresence(id)).toMatchObject([
    {
      id: me.id,
      name: 'thandi',
      avatarUrl: null,
      isGhost: false,
      lat: -26.2,
      interests: [],
      isStarred: false,
    },
  ]);
  expect(await touchDowns(id)).toMatchObject([{ lat: -26.2, lon: 28.05, identity_mode: 'public' }]);
  const told = await waitUntil(
    () => world.backend.sql('select * from notifications where recipient_id = $1', [host.id]),
    (rows) => rows.length,
  );
  expect(told).toMatchObject([
    {
      type: 'checkin',
      title: 'Someone Touched Down 📍',
      body: 'A Voru just Touched Down at "Amapiano night"',
      event_id: id,
    },
  ]);
  // Reward for the Touch Down plus the score of a user with one attended event.
  await waitUntil(async () => Number((await profileOf(me)).vibe_score) === 8 + 5 + 208);
});

test('queues a Touch Down offline and keeps the time of the tap', async () => {
  const { CheckInManager } = await import('./checkInManager');
  const { CheckinSync } = await import('./checkinSync');
  const id = await post('Basement party');
  const expiresAt = new Date(Date.now() + 3_600_000).toISOString();
  const tappedAt = Date.now();
  await withoutConnection(async () => {
    expect(await CheckInManager.touchDown(id, me.id, {}, { expiresAt, identityMode: 'ghost' })).toBe(false);
    expect(await CheckinSync.queueIfOffline(id, me.id)).toBe(true);
    expect(await CheckInManager.hasCheckedIn(id, me.id)).toBe(true);
    expect(await CheckinSync.drain()).toBe(0);
  });
  await new Promise((resolve) => setTimeout(resolve, 300));

  await world.app.signIn(host);
  expect(await CheckinSync.drain()).toBe(0);
  await world.app.signIn(me);
  const scoreOf = async () => Number((await profileOf(me)).own_score);
  const before = await scoreOf();
  expect(await Promise.all([CheckinSync.drain(), CheckinSync.drain()])).toEqual([1, 1]);
  expect(await scoreOf()).toBe(before + 8);
  expect(await CheckinSync.drain()).toBe(0);
  const [stored, ...others] = await touchDowns(id);
  expect(others).toEqual([]);
  expect(stored).toMatchObject({ user_id: me.id, identity_mode: 'ghost', expires_at: new Date(expiresAt) });
  expect(Math.abs(stored.checked_in_at - tappedAt)).toBeLessThan(250);
});

test.each([
  ['nowhere', [false, false, false]],
  ['only at the first event', [true, false, true]],
])('returns to the first event after another one, with a connection %s', async (_, has) => {
  const { CheckInManager } = await import('./checkInManager');
  const { CheckinSync } = await import('./checkinSync');
  const { readViewerStatuses } = await import('../viewerStatus');
  const [first, other] = await Promise.all(['Roof', 'Cellar'].map((title) => post(title)));
  const dancer = await world.backend.person(`dancer_${has[0]}`);
  await world.app.signIn(dancer);
  const now = Date.now();
  const clock = jest.spyOn(Date, 'now');
  for (const [at, id] of [first, other, first].entries()) {
    clock.mockReturnValue(now - (30 - 10 * at) * 60_000);
    const tap = async () => {
      expect(await CheckInManager.touchDown(id, dancer.id)).toBe(has[at]);
      if (!has[at]) expect(await CheckinSync.queueIfOffline(id, dancer.id)).toBe(true);
    };
    await (has[at] ? tap() : withoutConnection(tap));
  }
  clock.mockRestore();
  await CheckinSync.drain();
  const statuses = await readViewerStatuses([first, other], dancer.id);
  expect(statuses?.filter(({ status: marks }) => marks.isHere).map(({ eventId }) => eventId)).toEqual([
    first,
  ]);
  await world.app.signIn(me);
});

test('keeps the latest event when the request for another one fails', async () => {
  const { CheckInManager } = await import('./checkInManager');
  const { CheckinSync } = await import('./checkinSync');
  const { enqueueCheckin } = await import('./checkinQueue');
  const { storage } = await import('../../../core/store/storage');
  const { readViewerStatuses } = await import('../viewerStatus');
  const [first, other] = await Promise.all(['Porch', 'Shed'].map((title) => post(title)));
  const dancer = await world.backend.person('dancer_flaky');
  await world.app.signIn(dancer);
  const now = Date.now();
  const clock = jest.spyOn(Date, 'now').mockReturnValue(now - 30 * 60_000);
  expect(await CheckInManager.touchDown(first, dancer.id)).toBe(true);
  await enqueueCheckin(storage, { eventId: other, userId: dancer.id, queuedAt: now - 20 * 60_000 });
  clock.mockReturnValue(now - 10 * 60_000);
  const send = globalThis.fetch;
  const fetchMock = jest.spyOn(globalThis, 'fetch').mockImplementation((...request) => {
    const isOther = String(request[1]?.body).includes(other);
    return isOther ? Promise.reject(new TypeError('Failed to fetch')) : send(...request);
  });
  expect(await CheckInManager.touchDown(first, dancer.id)).toBe(true);
  fetchMock.mockRestore();
  clock.mockRestore();
  await CheckinSync.drain();
  const statuses = await readViewerStatuses([first, other], dancer.id);
  expect(statuses?.filter(({ status: marks }) => marks.isHere).map(({ eventId }) => eventId)).toEqual([
    first,
  ]);
  await world.app.signIn(me);
});

test('removes a Touch Down, even after a lost response', async () => {
  const { CheckInManager } = await import('./checkInManager');
  const { CheckinSync } = await import('./checkinSync');
  const { readViewerStatuses } = await import('../viewerStatus');
  const id = await post('Wrong party');
  const isHere = async () => (await readViewerStatuses([id], me.id))?.[0].status.isHere;
  expect(await CheckInManager.touchDown(id, me.id)).toBe(true);
  expect(await CheckInManager.undoTouchDown(id, me.id)).toBe(true);
  expect([await isHere(), await touchDowns(id)]).toEqual([false, []]);

  // The request arrives, but its response is lost and the connection drops.
  const send = globalThis.fetch;
  const fetchMock = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    if (String(request[0]).includes('live_checkins')) await send(...request);
    throw new TypeError('fetch failed');
  });
  expect(await CheckInManager.touchDown(id, me.id)).toBe(false);
  expect(await CheckinSync.queueIfOffline(id, me.id)).toBe(true);
  fetchMock.mockImplementation(async () => {
    throw new TypeError('fetch failed');
  });
  expect(await CheckInManager.undoTouchDown(id, me.id)).toBe(false);
  expect(await CheckInManager.hasCheckedIn(id, me.id)).toBe(false);
  fetchMock.mockRestore();
  expect(await touchDowns(id)).toHaveLength(1);
  expect(await isHere()).toBe(false);
  expect(await CheckinSync.drain()).toBe(1);
  expect(await touchDowns(id)).toEqual([]);
});

test('queues a new Touch Down while an older one is being sent', async () => {
  const { CheckinSync } = await import('./checkinSync');
  const { enqueueCheckin, readCheckinQueue } = await import('./checkinQueue');
  const { storage } = await import('../../../core/store/storage');
  const [first, other] = await Promise.all(['Attic', 'Garage'].map((title) => post(title)));
  const tap = (eventId: string, minutes: number) =>
    enqueueCheckin(storage, { eventId, userId: me.id, queuedAt: Date.now() - minutes * 60_000 });
  await tap(first, 30);
  await tap(other, 20);
  const send = globalThis.fetch;
  const fetchMock = jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
    const response = await send(...request);
    await tap(first, 10);
    return response;
  });
  expect(await CheckinSync.drain()).toBe(2);
  fetchMock.mockRestore();
  expect(await readCheckinQueue(storage)).toMatchObject([{ eventId: first }]);
  expect(await CheckinSync.drain()).toBe(1);
});

test('sends a Touch Down after the app was closed', async () => {
  const { CheckInManager } = await import('./checkInManager');
  const { CheckinSync } = await import('./checkinSync');
  const { readCheckinQueue } = await import('./checkinQueue');
  const { storage } = await import('../../../core/store/storage');
  const id = await post('Crowded cellar');
  const fetchMock = jest.spyOn(globalThis, 'fetch').mockReturnValue(new Promise(() => {}));
  void CheckInManager.touchDown(id, me.id);
  await waitUntil(async () => (await readCheckinQueue(storage)).length);
  fetchMock.mockRestore();
  expect(await CheckinSync.drain()).toBe(1);
  expect(await touchDowns(id)).toHaveLength(1);
});

test('queues a Touch Down after some seconds without a response', async () => {
  const { CheckInManager } = await import('./checkInManager');
  const { CheckinSync } = await import('./checkinSync');
  const id = await post('Silent cellar');
  const { now } = Date;
  let tries = 0;
  // Each attempt takes 15 seconds. Start in the past: a failure recorded in the future would affect later
  // tests.
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() - 60_000 + tries * 15_000);
  const fetchMock = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    // Ignore pending reward requests of earlier Touch Downs.
    if (String(address).includes('live_checkins')) tries++;
    throw new TypeError('Network request failed');
  });
  expect(await CheckInManager.touchDown(id, me.id)).toBe(false);
  expect(tries).toBe(1);
  expect(await CheckinSync.queueIfOffline(id, me.id)).toBe(true);
  clock.mockRestore();
  fetchMock.mockRestore();
  expect(await CheckinSync.drain()).toBe(1);
  expect(await touchDowns(id)).toHaveLength(1);
});

test('queues a Touch Down while the backend is overloaded', async () => {
  const { CheckInManager } = await import('./checkInManager');
  const { CheckinSync } = await import('./checkinSync');
  const id = await post('Crowded night');
  const overloaded = () =>
    Response.json({ code: 'PGRST003', message: 'Timed out acquiring a connection' }, { status: 504 });
  await withoutConnection(async () => {
    expect(await CheckInManager.touchDown(id, me.id)).toBe(false);
    expect(await CheckinSync.queueIfOffline(id, me.id)).toBe(true);
    expect(await CheckinSync.drain()).toBe(0);
  }, overloaded);
  expect(await CheckinSync.drain()).toBe(1);
  expect(await touchDowns(id)).toHaveLength(1);
  await waitUntil(async () => {
    const told = await world.backend.sql(
      `select from notifications where recipient_id = $1 and event_id = $2 and type = 'checkin'`,
      [host.id, id],
    );
    return told.length;
  });
});

test('sends the queue even if the device never reports a reconnect', async () => {
  const { CheckinSync } = await import('./checkinSync');
  const { enqueueCheckin } = await import('./checkinQueue');
  const { storage } = await import('../../../core/store/storage');
  const connection = jest.requireActual('../../../device/network/connection');
  const offline = jest.spyOn(connection, 'isOffline').mockReturnValue(true);
  const later = jest.spyOn(globalThis, 'setTimeout');
  const id = await post('Behind a VPN');
  await enqueueCheckin(storage, { eventId: id, userId: me.id });
  expect(await CheckinSync.drain()).toBe(0);
  offline.mockRestore();
  const [again] = later.mock.calls.findLast(([run]) => run === CheckinSync.drain) ?? [];
  later.mockRestore();
  expect(await again?.()).toBe(1);
  expect(await touchDowns(id)).toHaveLength(1);
});

test('discards rejected Touch Downs and shows the reason', async () => {
  const { CheckInManager } = await import('./checkInManager');
  const { CheckinSync } = await import('./checkinSync');
  const { enqueueCheckin, readCheckinQueue } = await import('./checkinQueue');
  const { storage } = await import('../../../core/store/storage');
  const missingId = '00000000-0000-4000-8000-000000000000';
  await expect(CheckInManager.touchDown(missingId, me.id)).rejects.toMatchObject({
    message: 'permission denied: this event is no longer here',
  });
  expect(await CheckinSync.queueIfOffline(missingId, me.id)).toBe(false);

  const id = await post('Called off meanwhile');
  await withoutConnection(async () => {
    await CheckInManager.touchDown(id, me.id);
    await CheckinSync.queueIfOffline(id, me.id);
  });
  await world.backend.sql(`update events set status = 'cancelled' where id = $1`, [id]);
  const { setToastHandler } = await import('../../../core/toast');
  const told: string[] = [];
  setToastHandler((words) => void told.push(words));
  expect(await CheckinSync.drain()).toBe(0);
  // This Touch Down arrived, but its response was lost. The queue sends it again two days later.
  const arrived = await post('Long over');
  await world.backend.insert('live_checkins', { event_id: arrived, user_id: me.id });
  await enqueueCheckin(storage, { eventId: arrived, userId: me.id, queuedAt: Date.now() - 48 * 3_600_000 });
  expect(await CheckinSync.drain()).toBe(0);
  setToastHandler(null);
  expect(told).toEqual(['Your Touch Down was not logged. This event was cancelled.']);
  expect(await readCheckinQueue(storage)).toEqual([]);
  await expect(CheckInManager.touchDown(id, me.id)).rejects.toMatchObject({
    message: 'permission denied: this event was cancelled',
  });
});

test('keeps queued check-ins of other users when one is rejected', async () => {
  const { CheckInManager } = await import('./checkInManager');
  const { CheckinSync } = await import('./checkinSync');
  const id = await post('Shared phone');
  await withoutConnection(async () => {
    await CheckInManager.touchDown(id, me.id);
    await CheckinSync.queueIfOffline(id, me.id);
  });
  const refused = jest.spyOn(globalThis, 'fetch').mockImplementation(async () => {
    await world.app.signIn(host);
    return Response.json({ code: '42501', message: 'permission denied' }, { status: 403 });
  });
  expect(await CheckinSync.drain()).toBe(0);
  refused.mockRestore();
  await world.app.signIn(me);
  expect(await CheckinSync.drain()).toBe(1);
  expect(await touchDowns(id)).toHaveLength(1);
});

test('limits the queue to 50 entries, one per user and event', async () => {
  const { enqueueCheckin, readCheckinQueue, removeCheckin } = await import('./checkinQueue');
  let text: any = null;
  const store = {
    getJson: async () => text && JSON.parse(text),
    setJson: async (_: string, value: unknown) => {
      text = JSON.stringify(value);
      return true;
    },
  };
  const events = Array.from({ length: 51 }, (_, index) => `event${index}`);
  const added = await Promise.all(events.map((eventId) => enqueueCheckin(store, { eventId, userId: 'me' })));
  expect(added.every(Boolean)).toBe(true);
  expect(await enqueueCheckin(store, { eventId: 'event50', userId: 'me' })).toBe(true);
  expect((await readCheckinQueue(store)).map(({ eventId }) => eventId)).toEqual(events.slice(1));
  // The next day of a festival must replace a queued Touch Down that is too old.
  const queuedAt = Date.now() + 25 * 3_600_000;
  await enqueueCheckin(store, { eventId: 'event50', userId: 'me', queuedAt });
  expect((await readCheckinQueue(store)).at(-1)).toMatchObject({ eventId: 'event50', queuedAt });
  expect(await removeCheckin(store, 'event1', 'me')).toHaveLength(49);
  expect(await enqueueCheckin(null, { eventId: 'event1', userId: 'me' })).toBe(false);
  expect(await enqueueCheckin({ ...store, setJson: async () => false }, { eventId: 'x', userId: 'me' })).toBe(
    false,
  );
});

test('lists crossed paths without hidden and blocked people', async () => {
  const { CheckInManager } = await import('./checkInManager');
  const { BlockManager } = await import('../../people/blockManager');
  const friend = await world.backend.person('lerato');
  const ghost = await world.backend.person('ghosty');
  const troll = await world.backend.person('troll');
  await world.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [ghost.id]);
  for (const title of ['One', 'Two']) {
    const event_id = await post(title, { venue_name: title });
    for (const person of [me, friend, ghost, troll])
      await person.client.from('live_checkins').insert({ event_id, user_id: person.id });
  }
  expect(await BlockManager.block(me.id, troll.id)).toBe(true);
  expect(await BlockManager.block(me.id, troll.id)).toBe(true);
  const expected = [
    { id: friend.id, username: 'lerato', crossings: 2, venues: expect.arrayContaining(['One', 'Two']) },
  ];
  expect(await CheckInManager.getCrossedPaths(me.id)).toMatchObject(expected);

  expect(await BlockManager.unblock(me.id, troll.id)).toBe(true);
  expect(await CheckInManager.getCrossedPaths(me.id)).toHaveLength(2);
});

test('counts the day once and broadcasts the online status', async () => {
  const { PresenceManager } = await import('../../people/presenceManager');
  const statuses: (boolean | null)[] = [];
  const end = PresenceManager.subscribeToUser(me.id, ({ is_online }) => statuses.push(is_online));
  await world.app.listening();
  await withoutConnection(() => PresenceManager.goOnline(me.id));
  const connection = await import('../../../core/backend/connectionSignals');
  connection.backendReconnected.emit();
  await waitUntil(async () => (await profileOf(me)).is_online);
  await PresenceManager.goOnline(me.id);
  expect(await profileOf(me)).toMatchObject({ is_online: true, current_streak: 1 });
  await waitUntil(() => statuses.includes(true));
  await PresenceManager.goOffline(me.id);
  expect(await profileOf(me)).toMatchObject({ is_online: false });
  await waitUntil(() => statuses.at(-1) === false);
  end();

  const signingIn = PresenceManager.goOnline(me.id);
  await Promise.all([PresenceManager.goOffline(me.id), signingIn]);
  expect(await profileOf(me)).toMatchObject({ is_online: false });
});

test('clears queued Touch Downs when the user hides offline', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  const { PanicMode } = await import('../../people/panicMode');
  const { PresenceManager } = await import('../../people/presenceManager');
  const { LocationService } = await import('../../../device/place/locationService');
  const { enqueueCheckin, readCheckinQueue } = await import('./checkinQueue');
  const { storage } = await import('../../../core/store/storage');
  await PresenceManager.goOnline(me.id);
  await enqueueCheckin(storage, { eventId: randomUUID(), userId: me.id });

  expect(await withoutConnection(() => PanicMode.disappear(me.id))).toEqual({ ok: false });
  expect(PanicMode.get()).toEqual({ userId: me.id, state: 'going' });
  expect(await readCheckinQueue(storage)).toEqual([]);
  await LocationService.saveToProfile(me.id, -26, 28);
  expect((await profileOf(me)).lat).toBeNull();

  await waitUntil(() => PanicMode.get()?.state === 'gone');
  expect(await profileOf(me)).toMatchObject({
    identity_mode: 'ghost',
    is_online: false,
    is_discoverable: false,
  });
  // Both responses are lost: the app must not show ghost mode after the profile was restored.
  dropResponses('undo_panic', 3);
  expect(await PanicMode.restore(me.id)).toEqual({ ok: true });
  expect(await profileOf(me)).toMatchObject({ identity_mode: 'public', is_discoverable: true });
  expect(PanicMode.get()).toBeNull();
});

test("doesn't let a running profile update undo panic mode", async () => {
  const { PanicMode } = await import('../../people/panicMode');
  const { UserManager } = await import('../../people/userManager');
  await UserManager.updateProfile(me.id, { share_events: false });
  const { fetch } = globalThis;
  const slow = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    if (request?.method === 'PATCH') await new Promise((resolve) => setTimeout(resolve, 400));
    return fetch(address, request);
  });
  void UserManager.updateProfile(me.id, { share_events: true });
  expect(await PanicMode.disappear(me.id)).toEqual({ ok: true });
  slow.mockRestore();
  expect(await profileOf(me)).toMatchObject({ identity_mode: 'ghost', share_events: false });
  await PanicMode.restore(me.id);
  expect(await profileOf(me)).toMatchObject({ identity_mode: 'public', share_events: true });
});

test('shows a user as offline as soon as they hide', async () => {
  const { PresenceManager } = await import('../../people/presenceManager');
  const runner = await world.backend.person('seen_runner');
  const statuses: (boolean | null)[] = [];
  const end = PresenceManager.subscribeToUser(runner.id, ({ is_online }) => statuses.push(is_online));
  await world.app.listening();
  await runner.client.rpc('stay_online');
  await waitUntil(() => statuses.at(-1) === true);
  await runner.client.rpc('panic_disappear');
  await waitUntil(() => statuses.at(-1) === false);
  end();
});

test('updates the online status after a reconnect', async () => {
  const { PresenceManager } = await import('../../people/presenceManager');
  const friend = await world.backend.person('gone_friend');
  await friend.client.rpc('stay_online');
  const statuses: (boolean | null)[] = [];
  const end = PresenceManager.subscribeToUser(friend.id, ({ is_online }) => statuses.push(is_online));
  await world.app.listening();
  const { realtime } = world.app.services;
  await realtime.disconnect();
  await world.backend.sql('update profiles set is_online = false, last_seen = now() where id = $1', [
    friend.id,
  ]);
  realtime.connect();
  await waitUntil(() => statuses.at(-1) === false);
  end();
});

test('admits a guest once after a lost response to the scan', async () => {
  const { GuestAdmission } = await import('./guestAdmission');
  const event_id = await post('Rooftop', { author_id: me.id });
  const rsvp = await world.backend.insert('event_rsvps', { event_id, user_id: host.id, status: 'going' });
  const { data: ticket } = await host.client.rpc('generate_ticket_token', { p_rsvp_id: rsvp });
  const byCode = () => GuestAdmission.admitByTicket(event_id, host.id, ticket);
  const byName = () => GuestAdmission.admitByName(event_id, 'dj_sipho');

  dropResponses('/rpc/');
  expect(await byCode()).toBe('unanswered');

  const response = await byName();
  expect(response).toMatchObject({ arrival: { username: 'dj_sipho', door: 1 }, isNew: true });
  await GuestAdmission.seen(event_id, 'dj_sipho', response);
  for (const again of [byCode, byName]) expect(await again()).toMatchObject({ isNew: false });
});

test('rejects a copied ticket an hour after a lost response', async () => {
  const { GuestAdmission } = await import('./guestAdmission');
  const event_id = await post('Cellar', { author_id: me.id });
  const rsvp = await world.backend.insert('event_rsvps', { event_id, user_id: host.id, status: 'going' });
  const { data: ticket } = await host.client.rpc('generate_ticket_token', { p_rsvp_id: rsvp });
  dropResponses('/rpc/');
  expect(await GuestAdmission.admitByTicket(event_id, host.id, ticket)).toBe('unanswered');
  await world.backend.sql(
    `update event_checkins set checked_in_at = checked_in_at - interval '1 hour' where event_id = $1`,
    [event_id],
  );
  expect(await GuestAdmission.admitByTicket(event_id, host.id, ticket)).toMatchObject({ isNew: false });
});
