import { backendReconnected } from '../../core/backend/connectionSignals';
import { muteConsoleErrors, testBackend, waitUntil } from '../../core/backend/testing';
import { formatRand } from '../../core/money/testing';
import { HOUR_MS } from '../../core/time/time';
import { setToastHandler } from '../../core/toast';
import { unsentKey } from '../../data/kit/unsentKey';
import { RSVP_MESSAGES } from './rsvpOptions';

const world = testBackend();

const VIP = { id: 'vip', name: 'VIP', price: 100 };

/** Creates an event with a ticket tier and loads it. */
async function openTiered(name: string) {
  const { readEvent } = await import('../eventReads');
  const { eventStore } = await import('../eventStore');
  const { backend, app } = world;
  const [host, me] = [await backend.person(`host_${name}`), await backend.person(`me_${name}`)];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date, rsvp_tiers) values ($1, 'Deep', app.today() + 1, $2) returning id`,
    [host.id, JSON.stringify([VIP])],
  );
  await app.signIn(me);
  await readEvent(id);
  muteConsoleErrors();
  return { id, me, event: eventStore.event(id)! };
}

test.each([
  ['yields to a newer one from another device', '2 minutes', 0, 'going'],
  ['replaces an older one', '-1 hour', 0, 'not_going'],
  ['replaces an older one despite a slow clock', '2 hours', 3, 'not_going'],
])('a queued RSVP %s', async (_, answeredAt, hoursSlow, holds) => {
  const { rsvpOutbox } = await import('./rsvpOutbox');
  const { readEvent } = await import('../eventReads');
  const { backend, app } = world;
  const [host, me] = [
    await backend.person(`host_${holds}${hoursSlow}`),
    await backend.person(`me_${holds}${hoursSlow}`),
  ];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Deep', app.today() + 1) returning id`,
    [host.id],
  );
  await app.signIn(me);
  muteConsoleErrors();
  const offline = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  rsvpOutbox.post(me.id, { id, status: 'not_going', was: 'going' });
  await waitUntil(() => rsvpOutbox.all()[0]?.reason);
  await backend.sql(
    `insert into event_rsvps (event_id, user_id, status, created_at, answered_at)
     values ($1, $2, 'going', now() - interval '1 day', now() + $3::interval)`,
    [id, me.id, answeredAt],
  );
  offline.mockRestore();
  const { fetch } = globalThis;
  const connection = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    const response = await fetch(address, request);
    const date = new Date(Date.now() + hoursSlow * HOUR_MS).toUTCString();
    return new Response(await response.text(), { status: response.status, headers: { date } });
  });
  for (let reads = 0; reads < 5; reads++) await readEvent(id);
  backendReconnected.emit();
  await waitUntil(() => !rsvpOutbox.all().length);
  connection.mockRestore();
  expect(await backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
    { status: holds },
  ]);
});

test.each(['answer', 'booking'])('a new %s replaces a queued RSVP that is being sent', async (action) => {
  const { saveRsvp, bookTier } = await import('./rsvpActions');
  const { rsvpOutbox } = await import('./rsvpOutbox');
  const { eventStore } = await import('../eventStore');
  const { RSVPManager } = await import('../../data/events/rsvpManager');
  const { backend, app } = world;
  const [host, me] = [await backend.person(`host_${action}`), await backend.person(`me_${action}`)];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date, rsvp_tiers) values ($1, 'Deep', app.today() + 1, $2) returning id`,
    [host.id, JSON.stringify([VIP])],
  );
  await app.signIn(me);
  const read = RSVPManager.getAnswer;
  let isAsked = false;
  let continueRequest = () => {};
  jest.spyOn(RSVPManager, 'getAnswer').mockImplementationOnce(async (...pair) => {
    const storedRsvp = await read(...pair);
    isAsked = true;
    await new Promise<void>((resolve) => {
      continueRequest = resolve;
    });
    return storedRsvp;
  });
  rsvpOutbox.post(me.id, { id, status: 'not_going' });
  await waitUntil(() => isAsked);
  const event = eventStore.event(id)!;
  const isStored =
    action === 'booking'
      ? bookTier(event, me.id, VIP, formatRand)
      : saveRsvp(event, me.id, 'going', RSVP_MESSAGES.onPage);
  expect(await isStored).toBe(true);
  continueRequest();
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(await backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
    { status: 'going' },
  ]);
});

test('books the selected tier after Maybe, and a plain ticket after Not Going', async () => {
  const { saveRsvp, bookTier } = await import('./rsvpActions');
  const { readEvent, refreshViewerStatuses } = await import('../eventReads');
  const { eventStore } = await import('../eventStore');
  const { backend, app } = world;
  const [host, me] = [await backend.person('host_unsure'), await backend.person('me_unsure')];
  const vip = { id: 'vip', name: 'VIP', price: 100, capacity: 1 };
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date, rsvp_tiers) values ($1, 'Deep', app.today() + 1, $2) returning id`,
    [host.id, JSON.stringify([vip])],
  );
  const storedRsvp = { event_id: id, user_id: me.id, status: 'maybe', tier_id: 'vip' };
  await backend.insert('event_rsvps', storedRsvp);
  await app.signIn(me);
  await readEvent(id);
  await refreshViewerStatuses([id], me.id);
  eventStore.updateViewerStatus(id, { tier: 'vip' }, Date.now());
  const event = eventStore.event(id)!;
  const readRsvps = () => backend.sql('select status, tier_id from event_rsvps where user_id = $1', [me.id]);
  expect(await bookTier(event, me.id, vip, formatRand)).toBe(true);
  expect(await readRsvps()).toEqual([{ status: 'going', tier_id: 'vip' }]);
  for (const status of ['not_going', 'going'] as const)
    expect(await saveRsvp(event, me.id, status, RSVP_MESSAGES.onPage)).toBe(true);
  expect(await readRsvps()).toEqual([{ status: 'going', tier_id: null }]);
  expect(eventStore.viewerStatus(id)).toMatchObject({ rsvp: 'going', tier: null });
});

test('resends an RSVP without a response, and only the last one', async () => {
  const { saveRsvp } = await import('./rsvpActions');
  const { rsvpOutbox } = await import('./rsvpOutbox');
  const { readEvent } = await import('../eventReads');
  const { eventStore } = await import('../eventStore');
  const { storage } = await import('../../core/store/storage');
  const { setToastHandler: setTeller } = await import('../../core/toast');
  const { backend, app } = world;
  const [host, me] = [await backend.person('host_full'), await backend.person('me_full')];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Deep', app.today() + 1) returning id`,
    [host.id],
  );
  await app.signIn(me);
  await readEvent(id);
  const toastSpy = jest.fn();
  setTeller(toastSpy);
  muteConsoleErrors();
  const offline = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  const event = eventStore.event(id)!;
  const first = saveRsvp(event, me.id, 'going', RSVP_MESSAGES.inSheet);
  await waitUntil(() => eventStore.viewerStatus(id).rsvp === 'going');
  const last = saveRsvp(event, me.id, 'not_going', RSVP_MESSAGES.inSheet);
  expect(await Promise.all([first, last])).toEqual([false, false]);
  expect(toastSpy.mock.calls).toEqual([[expect.stringMatching(/^No reply yet/), 'info']]);
  const savedKeys = () => storage.keys(unsentKey(me.id, 'answer'));
  expect(rsvpOutbox.all()).toMatchObject([{ id, status: 'not_going' }]);
  expect(await savedKeys()).toHaveLength(1);
  offline.mockRestore();
  backendReconnected.emit();
  await waitUntil(async () => !(await savedKeys()).length);
  setTeller(null);
  expect(await backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
    { status: 'not_going' },
  ]);
}, 30_000);

test.each([
  ['an answer', 'event_rsvps', 'going', 600],
  ['a booking', 'upsert_rsvp_tier', 'not_going', 15],
])(
  '%s interrupted by closing the app yields to a later RSVP elsewhere',
  async (action, way, since, seconds) => {
    const { saveRsvp, bookTier } = await import('./rsvpActions');
    const { rsvpOutbox } = await import('./rsvpOutbox');
    const { eventStore } = await import('../eventStore');
    const { id, me, event } = await openTiered(since);
    const { fetch } = globalThis;
    let wake: (() => void) | undefined;
    const connection = jest.spyOn(globalThis, 'fetch').mockImplementation((address, request) => {
      if (wake || request?.method === 'GET' || !`${address}`.includes(way)) return fetch(address, request);
      return new Promise((_, reject) => {
        wake = () => reject(new TypeError('Network request failed'));
      });
    });
    const unheard =
      action === 'a booking'
        ? bookTier(event, me.id, VIP, formatRand)
        : saveRsvp(event, me.id, 'maybe', RSVP_MESSAGES.onPage);
    await waitUntil(() => wake);
    await world.backend.sql(
      `insert into event_rsvps (event_id, user_id, status, answered_at) values ($1, $2, $3, now() + interval '2 minutes')`,
      [id, me.id, since],
    );
    const { now } = Date;
    const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() + seconds * 1000);
    wake!();
    expect(await unheard).toBe(false);
    await waitUntil(() => !rsvpOutbox.all().length);
    clock.mockRestore();
    connection.mockRestore();
    expect(await world.backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
      { status: since },
    ]);
    await waitUntil(() => eventStore.viewerStatus(id).rsvp === since);
  },
  30_000,
);

test("doesn't mistake a pending RSVP for one of an earlier session", async () => {
  const { saveRsvp } = await import('./rsvpActions');
  const { rsvpOutbox } = await import('./rsvpOutbox');
  const { readEvent } = await import('../eventReads');
  const { eventStore } = await import('../eventStore');
  const { storage } = await import('../../core/store/storage');
  const { backend, app } = world;
  const [host, me] = [await backend.person('host_planner'), await backend.person('me_planner')];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Deep', app.today() + 1) returning id`,
    [host.id],
  );
  await app.signIn(me);
  await readEvent(id);
  const savedKeys = () => storage.keys(unsentKey(me.id, 'answer'));
  muteConsoleErrors();
  const offline = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  const unheard = saveRsvp(eventStore.event(id)!, me.id, 'maybe', RSVP_MESSAGES.onPage);
  await waitUntil(async () => (await savedKeys()).length);
  // Opening the page loads the queue.
  rsvpOutbox.open(me.id);
  expect(await unheard).toBe(false);
  offline.mockRestore();
  backendReconnected.emit();
  await waitUntil(async () => !(await savedKeys()).length);
  expect(await backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
    { status: 'maybe' },
  ]);
}, 30_000);

test('sends other RSVPs while one event is overloaded', async () => {
  const { rsvpOutbox } = await import('./rsvpOutbox');
  const { backend, app } = world;
  const [host, me] = [await backend.person('host_two'), await backend.person('me_two')];
  const [overrun, calm] = await backend.sql(
    `insert into events (author_id, title, event_date)
     select $1, 'Deep', app.today() + 1 from generate_series(1, 2) returning id`,
    [host.id],
  );
  await app.signIn(me);
  muteConsoleErrors();
  const { fetch } = globalThis;
  const connection = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    const isStuck = request?.method !== 'GET' && `${address} ${request?.body}`.includes(overrun.id);
    return isStuck ? new Response('{"code":"57014"}', { status: 500 }) : fetch(address, request);
  });
  for (const { id } of [overrun, calm]) rsvpOutbox.post(me.id, { id, status: 'going' });
  await waitUntil(() => rsvpOutbox.all().length === 1);
  expect(rsvpOutbox.all()).toMatchObject([{ id: overrun.id }]);
  connection.mockRestore();
  backendReconnected.emit();
  await waitUntil(() => !rsvpOutbox.all().length);
}, 30_000);

test('keeps a queued RSVP when booking a tier fails', async () => {
  const { saveRsvp, bookTier } = await import('./rsvpActions');
  const { rsvpOutbox } = await import('./rsvpOutbox');
  const { me, event } = await openTiered('tier');
  const offline = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  expect(await saveRsvp(event, me.id, 'going', RSVP_MESSAGES.onPage)).toBe(false);
  expect(await bookTier(event, me.id, VIP, formatRand)).toBe(false);
  offline.mockRestore();
  backendReconnected.emit();
  await waitUntil(() => !rsvpOutbox.all().length);
  expect(await world.backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
    { status: 'going' },
  ]);
}, 30_000);

test('shows a booking once it is confirmed, and warns without a response', async () => {
  const { bookTier } = await import('./rsvpActions');
  const { eventStore } = await import('../eventStore');
  const { id, me, event } = await openTiered('silent');
  const { fetch } = globalThis;
  const { now } = Date;
  let tries = 0;
  let meanwhile: object | undefined;
  const toastSpy = jest.fn();
  setToastHandler(toastSpy);
  // Use a time in the past: connection errors in the future would affect later tests.
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() - 60_000 + tries * 15_000);
  const connection = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    if (request?.method === 'GET' || !/event_rsvps|upsert_rsvp/.test(`${address}`))
      return fetch(address, request);
    tries++;
    meanwhile = eventStore.viewerStatus(id);
    throw new TypeError('Network request failed');
  });
  expect(await bookTier(event, me.id, VIP, formatRand)).toBe(false);
  clock.mockRestore();
  connection.mockRestore();
  setToastHandler(null);
  expect(tries).toBe(1);
  expect(toastSpy.mock.calls.map(([text]) => text)).toEqual([
    expect.stringMatching(/^No answer\. VIP may not be/),
  ]);
  for (const marks of [meanwhile, eventStore.viewerStatus(id)])
    expect(marks).toMatchObject({ rsvp: null, tier: null });
}, 30_000);

test.each([
  ['no', null, 'not_going', null],
  ['no again', 'not_going', 'not_going', null],
  ['maybe', 'going', 'maybe', 'vip'],
] as const)(
  'shows the stored state after answering %s during a booking',
  async (_, before, next, tier) => {
    const { saveRsvp, bookTier } = await import('./rsvpActions');
    const { eventStore } = await import('../eventStore');
    const { id, me, event } = await openTiered(`rethinks_${before}`);
    if (before) await saveRsvp(event, me.id, before, RSVP_MESSAGES.onPage);
    const { fetch } = globalThis;
    let continueRequest: (() => void) | undefined;
    const connection = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
      const response = await fetch(address, request);
      if (`${address}`.includes('upsert_rsvp_tier'))
        await new Promise<void>((resolve) => {
          continueRequest = resolve;
        });
      return response;
    });
    const booked = bookTier(event, me.id, VIP, formatRand);
    await waitUntil(() => continueRequest);
    const answered = saveRsvp(event, me.id, next, RSVP_MESSAGES.onPage);
    await waitUntil(() => eventStore.pendingRequestCount(id, 'rsvp') === 2);
    continueRequest!();
    await Promise.all([booked, answered]);
    connection.mockRestore();
    const storedRsvp = await world.backend.sql('select status, tier_id from event_rsvps where user_id = $1', [
      me.id,
    ]);
    expect(storedRsvp).toEqual([{ status: next, tier_id: tier }]);
    expect(eventStore.viewerStatus(id)).toMatchObject({ rsvp: next, tier });
  },
  30_000,
);

test('sends no RSVP if the user declines during the age check', async () => {
  const { saveRsvp } = await import('./rsvpActions');
  const { readEvent } = await import('../eventReads');
  const { eventStore } = await import('../eventStore');
  const { backend, app } = world;
  const [host, me] = [
    await backend.person('host_adults'),
    await backend.person('me_adult', { birth_date: '1990-01-01' }),
  ];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date, age_restriction) values ($1, 'Deep', app.today() + 1, 18) returning id`,
    [host.id],
  );
  await app.signIn(me);
  await readEvent(id);
  const { fetch } = globalThis;
  const slow = jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    if (String(address).includes('my_profile')) await new Promise((resolve) => setTimeout(resolve, 700));
    return fetch(address, request);
  });
  const event = eventStore.event(id)!;
  const readRsvps = [
    saveRsvp(event, me.id, 'going', RSVP_MESSAGES.onPage),
    saveRsvp(event, me.id, 'not_going', RSVP_MESSAGES.onPage),
  ];
  expect(await Promise.all(readRsvps)).toEqual([false, true]);
  slow.mockRestore();
  expect(await backend.sql('select status from event_rsvps where user_id = $1', [me.id])).toEqual([
    { status: 'not_going' },
  ]);
});

test('keeps an RSVP on the device until it is stored', async () => {
  const { saveRsvp } = await import('./rsvpActions');
  const { readEvent } = await import('../eventReads');
  const { eventStore } = await import('../eventStore');
  const { RSVPManager } = await import('../../data/events/rsvpManager');
  const { storage } = await import('../../core/store/storage');
  const { backend, app } = world;
  const [host, me] = [await backend.person('host_end'), await backend.person('me_end')];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Deep', app.today() + 1) returning id`,
    [host.id],
  );
  await app.signIn(me);
  await readEvent(id);
  const savedKeys = () => storage.keys(unsentKey(me.id, 'answer'));
  const whileSent = jest
    .spyOn(RSVPManager, 'upsert')
    .mockImplementationOnce(async () => !!(await savedKeys()).length);
  expect(await saveRsvp(eventStore.event(id)!, me.id, 'going', RSVP_MESSAGES.onPage)).toBe(true);
  expect(whileSent).toHaveBeenCalled();
  await waitUntil(async () => !(await savedKeys()).length);
});

test.each([
  ['shows no toast if already stored', 'me', []],
  ['shows a toast if the event is full', 'other', [['Deep is sold out.', 'error']]],
])('an RSVP left over from a closed app %s', async (_, holder, expectedToasts) => {
  const { rsvpOutbox } = await import('./rsvpOutbox');
  const { runSignOutHandlers } = await import('../../core/store/userSession');
  const { storage } = await import('../../core/store/storage');
  const { setToastHandler: setTeller } = await import('../../core/toast');
  const { backend, app } = world;
  const [host, me, otherUser] = await Promise.all(
    ['host', 'me', 'other'].map((name) => backend.person(`${name}_last_${holder}`)),
  );
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date, capacity) values ($1, 'Deep', app.today() + 1, 1) returning id`,
    [host.id],
  );
  await app.signIn(me);
  const user_id = holder === 'me' ? me.id : otherUser.id;
  await backend.insert('event_rsvps', { event_id: id, user_id, status: 'going' });
  rsvpOutbox.setAside(me.id, { id, status: 'going' });
  const savedKeys = () => storage.keys(unsentKey(me.id, 'answer'));
  await waitUntil(async () => (await savedKeys()).length);
  const toastSpy = jest.fn();
  setTeller(toastSpy);
  runSignOutHandlers();
  rsvpOutbox.open(me.id);
  await waitUntil(async () => !(await savedKeys()).length);
  setTeller(null);
  expect(toastSpy.mock.calls).toEqual(expectedToasts);
});

test.each([
  ['is put off', 'event_date = event_date + 2', /^New plans for Deep: \w{3}, \d\d \w+, 19:00, The Yard\.$/],
  ['goes elsewhere', "venue_name = 'The Barn'", /^New plans for Deep: .*, The Barn\.$/],
  ['is called off', "status = 'cancelled'", /^Deep was cancelled$/],
  ['gets another price', 'price = 50', null],
  ['is found on the map', 'lat = -29.85, lon = 31.02', null],
  ['goes to another town', "city = 'Durban'", /^New plans for Deep: .*, The Yard, Durban\.$/],
])(
  'informs the user about an offline RSVP if the event %s',
  async (name, change, expectedToasts) => {
    const { saveRsvp } = await import('./rsvpActions');
    const { readEvent } = await import('../eventReads');
    const { eventStore } = await import('../eventStore');
    const { storage } = await import('../../core/store/storage');
    const { setToastHandler: setTeller } = await import('../../core/toast');
    const { backend, app } = world;
    const handle = name.replace(/\W/g, '_');
    const [host, me] = [await backend.person(`host_${handle}`), await backend.person(`me_${handle}`)];
    const [{ id }] = await backend.sql(
      `insert into events (author_id, title, event_date, event_time, venue_name)
     values ($1, 'Deep', app.today() + 1, '19:00', 'The Yard') returning id`,
      [host.id],
    );
    await app.signIn(me);
    await readEvent(id);
    muteConsoleErrors();
    const offline = jest
      .spyOn(globalThis, 'fetch')
      .mockRejectedValue(new TypeError('Network request failed'));
    expect(await saveRsvp(eventStore.event(id)!, me.id, 'going', RSVP_MESSAGES.onPage)).toBe(false);
    await backend.sql(`update events set ${change} where id = $1`, [id]);
    const toastSpy: string[] = [];
    setTeller((text) => void toastSpy.push(text));
    offline.mockRestore();
    backendReconnected.emit();
    await waitUntil(async () => !(await storage.keys(unsentKey(me.id, 'answer'))).length);
    setTeller(null);
    const otherToasts = toastSpy.filter((text) => text !== "You're Locked In!");
    expect(otherToasts).toEqual(expectedToasts ? [expect.stringMatching(expectedToasts)] : []);
  },
  30_000,
);

test('shows the user on the waitlist after trying to leave it offline', async () => {
  const connection = await import('../../device/network/connection');
  const { setToastHandler: setTeller } = await import('../../core/toast');
  const { ANY_TIER } = await import('../../data/events/door/eventSeats');
  const { saveRsvp } = await import('./rsvpActions');
  const { rsvpOutbox } = await import('./rsvpOutbox');
  const { eventStore } = await import('../eventStore');
  const { readEvent, refreshViewerStatuses } = await import('../eventReads');
  const { backend, app } = world;
  const [host, me] = [await backend.person('host_of_line'), await backend.person('me_in_line')];
  const id = await backend.insert('events', { author_id: host.id, title: 'Deep', event_date: '2099-03-06' });
  const pair = { event_id: id, user_id: me.id };
  await backend.insert('event_rsvps', { ...pair, status: 'not_going' });
  await me.client.from('event_waitlist').insert(pair).throwOnError();
  await app.signIn(me);
  await readEvent(id);
  await refreshViewerStatuses([id], me.id);
  eventStore.mark(id, { line: ANY_TIER });
  muteConsoleErrors();
  const toastSpy: string[] = [];
  setTeller((message) => toastSpy.push(message));
  const spies = [
    jest.spyOn(connection, 'isOffline').mockReturnValue(true),
    jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed')),
  ];
  expect(await saveRsvp(eventStore.event(id)!, me.id, 'not_going', RSVP_MESSAGES.onPage)).toBe(false);
  for (const spy of spies) spy.mockRestore();
  expect([toastSpy, rsvpOutbox.all()]).toEqual([['Could not update waitlist. Try again.'], []]);
});
