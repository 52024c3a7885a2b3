import { testBackend, waitUntil } from '../../core/backend/testing';
import type { SavedTicket } from '../../data/events/door/offlineTickets';

const world = testBackend();

beforeEach(() => jest.spyOn(console, 'error').mockImplementation(() => {}));

test('opens cached tickets offline until the RSVP changes or the user signs out', async () => {
  const { TicketManager } = await import('../../data/events/door/ticketManager');
  const { OfflineTickets } = await import('../../data/events/door/offlineTickets');
  const { RSVPManager } = await import('../../data/events/rsvpManager');
  const { clearUserData } = await import('../../shell/session/signOut');
  const me = await world.backend.person('lebo');
  const host = await world.backend.person('host');
  await world.app.signIn(me);
  const post = (title: string, days: number) =>
    world.backend.insert('events', {
      author_id: host.id,
      title,
      event_date: new Date(Date.now() + days * 86_400_000),
    });
  const [piano, jazz, deleted] = [await post('Piano', 9), await post('Jazz', 2), await post('Gone', 5)];
  for (const id of [piano, jazz, deleted]) expect(await RSVPManager.upsert(id, me.id, 'going')).toBe(true);

  // Tickets for upcoming events are cached before they are opened.
  const titles = async () => (await OfflineTickets.all(me.id)).map(({ event }) => event.title);
  await waitUntil(titles, (cachedTitles) => cachedTitles.join() === 'Jazz,Gone');
  // Works even if the first request of each kind fails.
  await OfflineTickets.removeOthers(me.id);
  const lost = new Set<string>();
  const send = globalThis.fetch;
  const connection = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const [path] = String(input).split('?');
    if (lost.has(path)) return send(input, init);
    lost.add(path);
    throw new TypeError('fetch failed');
  });
  await TicketManager.cacheUpcoming(me.id);
  connection.mockRestore();
  expect(await titles()).toEqual(['Jazz', 'Gone']);

  const tickets = (await TicketManager.getGoing(me.id)) as SavedTicket[];
  const texts = await Promise.all(tickets.map(TicketManager.getTicketText));
  expect(texts).toEqual(tickets.map(({ rsvp }) => expect.stringContaining(`/${rsvp.id}/`)));

  const offline = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed'));
  expect(await TicketManager.getGoing(me.id)).toBeUndefined();
  expect(await titles()).toEqual(['Jazz', 'Gone', 'Piano']);
  expect(await Promise.all((await OfflineTickets.all(me.id)).map(TicketManager.getTicketText))).toEqual(
    texts,
  );
  offline.mockRestore();
  // A signed-out state caused by a failed keychain read must not delete the cached tickets.
  await world.app.removeSession();
  expect(await TicketManager.getGoing(me.id)).toBeUndefined();
  expect(await titles()).toEqual(['Jazz', 'Gone', 'Piano']);
  await world.app.signIn(me);

  expect(await RSVPManager.upsert(jazz, me.id, 'maybe')).toBe(true);
  await world.backend.sql(`update events set status = 'deleted', deleted_at = now() where id = $1`, [
    deleted,
  ]);
  expect((await TicketManager.getGoing(me.id))?.map(({ event }) => event.title)).toEqual(['Piano']);
  await waitUntil(titles, (left) => left.length === 1);
  // The app can't create the ticket's text itself: the door only accepts text signed by the backend.
  const [{ rsvp, event }] = tickets.filter((ticket) => ticket.rsvp.event_id === deleted) as [SavedTicket];
  await OfflineTickets.remove(me.id, deleted);
  expect(await TicketManager.getTicketText({ rsvp, event })).toBeNull();

  clearUserData(me.id);
  await waitUntil(titles, (left) => left.length === 0);
});

test('keeps the ticket of a suspended event, including its links', async () => {
  const { TicketManager } = await import('../../data/events/door/ticketManager');
  const { OfflineTickets } = await import('../../data/events/door/offlineTickets');
  const { FeedManager } = await import('../../data/events/feeds/feedManager');
  const { CalendarManager } = await import('../../data/events/feeds/calendarManager');
  const { eventStore } = await import('../../eventkit/eventStore');
  const { readEvents } = await import('../../eventkit/eventReads');
  const { readOwnRsvp } = await import('../rsvp/readOwnRsvp');
  const [me, host, stranger] = await Promise.all(
    ['holder', 'held_host', 'passer_by'].map((name) => world.backend.person(name)),
  );
  const event = { author_id: host.id, title: 'Kwela', description: 'Thabo owes me', event_date: new Date() };
  const id = await world.backend.insert('events', event);
  await world.backend.insert('event_rsvps', { event_id: id, user_id: me.id, status: 'going' });
  await world.app.signIn(me);
  await TicketManager.cacheUpcoming(me.id);
  const fetchSpy = jest.spyOn(globalThis, 'fetch');
  await CalendarManager.fetchAnswered(me.id);
  expect(fetchSpy).toHaveBeenCalledTimes(1);
  await world.backend.sql('update events set auto_hidden = true where id = $1', [id]);

  expect((await TicketManager.getGoing(me.id))?.map((ticket) => ticket.event.title)).toEqual(['Kwela']);
  // The user's Lineup contains the suspended event too.
  expect(await CalendarManager.fetchAnswered(me.id)).toMatchObject([
    { answer: 'going', event: { title: 'Kwela', auto_hidden: true } },
  ]);
  // A failed request returns undefined instead of an incomplete list.
  fetchSpy.mockRestore();
  const send = globalThis.fetch;
  const connection = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    if (String(input).includes('own_tickets')) throw new TypeError('fetch failed');
    return send(input, init);
  });
  expect(await CalendarManager.fetchAnswered(me.id)).toBeUndefined();
  connection.mockRestore();
  expect(await OfflineTickets.find(me.id, id)).toMatchObject({ text: expect.stringContaining(id) });
  const read = await FeedManager.fetchSingle(id);
  expect(read).toMatchObject({ title: 'Kwela', auto_hidden: true });
  expect(read).not.toHaveProperty('description');
  await readEvents([id]);
  expect(eventStore.event(id)).toMatchObject({ status: 'published', auto_hidden: true });
  expect(await readOwnRsvp(id, me.id)).toMatchObject({ event_id: id, status: 'going' });

  await world.app.signIn(stranger);
  FeedManager.invalidate(id);
  expect(await FeedManager.fetchSingle(id)).toBeNull();
});

test('updates cached tickets when the event is moved or cancelled', async () => {
  const { watchTicketChanges } = await import('../../data/events/door/watchTicketChanges');
  const { OfflineTickets } = await import('../../data/events/door/offlineTickets');
  const { TicketManager } = await import('../../data/events/door/ticketManager');
  const { backend, app } = world;
  const [me, host] = [await backend.person('on_the_way'), await backend.person('moving_host')];
  const night = { author_id: host.id, title: 'Marabi', event_date: new Date(Date.now() + 86_400_000) };
  const id = await backend.insert('events', { ...night, venue_name: 'The Yard' });
  await backend.insert('event_rsvps', { event_id: id, user_id: me.id, status: 'going' });
  await app.signIn(me);
  await TicketManager.cacheUpcoming(me.id);
  const end = watchTicketChanges(me.id);
  await app.listening();
  const cachedTitles = async () => (await OfflineTickets.find(me.id, id))?.event;
  const change = (changes: object) => host.client.from('events').update(changes).eq('id', id).throwOnError();
  await change({ venue_name: 'The Pier' });
  await waitUntil(cachedTitles, (event) => event?.venue_name === 'The Pier');
  await change({ status: 'cancelled' });
  await waitUntil(cachedTitles, (event) => event?.status === 'cancelled');
  end();
});

test('keeps a ticket that was booked while older ones were loading', async () => {
  const { OfflineTickets } = await import('../../data/events/door/offlineTickets');
  const { TicketManager } = await import('../../data/events/door/ticketManager');
  const { RSVPManager } = await import('../../data/events/rsvpManager');
  const { backend, app } = world;
  const [me, host] = [await backend.person('quick_guest'), await backend.person('slow_line')];
  const night = { author_id: host.id, title: 'Maskandi', event_date: new Date(Date.now() + 86_400_000) };
  const id = await backend.insert('events', night);
  await app.signIn(me);
  const send = globalThis.fetch;
  let continueRequest = () => {};
  const connection = jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async (input, init) => {
    const response = await send(input, init);
    await new Promise<void>((resolve) => {
      continueRequest = resolve;
    });
    return response;
  });
  const early = TicketManager.cacheUpcoming(me.id);
  await waitUntil(() => connection.mock.calls.length === 1);
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(await RSVPManager.upsert(id, me.id, 'going')).toBe(true);
  await waitUntil(() => OfflineTickets.find(me.id, id));
  continueRequest();
  await early;
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(await OfflineTickets.find(me.id, id)).not.toBeNull();
  connection.mockRestore();
});

test('deletes cached tickets on sign-out even if no ticket screen was opened', async () => {
  const { storage } = await import('../../core/store/storage');
  const { clearUserData } = await import('../../shell/session/signOut');
  const traces = [
    '@zuzez_cache:thread:lebo_ayanda',
    '@zuzez_explore:near',
    'scout_events_v1',
    'yolv_search_history',
  ];
  for (const name of traces) await storage.setJson(name, ['See you there']);
  clearUserData('lebo');
  await waitUntil(
    () => storage.keys(),
    (left) => !left.some((name) => traces.includes(name)),
  );
  const { EventCache } = await import('../../data/kit/twoLevelCache');
  await EventCache.saveVendors('e2', ['Bunny chow']);
  clearUserData('lebo');
  await waitUntil(
    () => EventCache.getVendors('e2'),
    (left) => left === null,
  );
});
