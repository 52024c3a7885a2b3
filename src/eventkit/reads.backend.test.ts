import { testBackend, waitUntil } from '../core/backend/testing';

const world = testBackend();

afterEach(() => jest.restoreAllMocks());

test("reads the viewer's state for events inserted into a known list", async () => {
  const { eventStore } = await import('./eventStore');
  const { createViewerStatusReader } = await import('./eventReads');
  const { backend, app } = world;
  const me = await backend.person('me');
  const post = async (title: string) => {
    const [row] = await backend.sql(
      'insert into events (author_id, title, event_date) values ($1, $2, app.today()) returning id',
      [(await backend.person(title)).id, title],
    );
    await me.client.from('event_vibes').insert({ event_id: row.id, user_id: me.id });
    return row as { id: string };
  };
  const [first, inserted, last] = [await post('first'), await post('joined'), await post('last')];
  await app.signIn(me);

  const reader = createViewerStatusReader();
  // A single failed request doesn't reset the viewer's actions.
  jest.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  reader.read([first, last], 0, me.id);
  await waitUntil(() => eventStore.viewerStatus(last.id).isVibed);
  reader.read([first, inserted, last], 0, me.id);
  await waitUntil(() => eventStore.viewerStatus(inserted.id).isVibed);
});

test('reads several events in one request and marks missing ones as deleted', async () => {
  const { eventStore } = await import('./eventStore');
  const { readEvents } = await import('./eventReads');
  const { backend, app } = world;
  const host = await backend.person('host');
  const [movedEvent, deletedEvent] = await Promise.all(
    ['Moved', 'Gone'].map((title) => backend.insert('events', { author_id: host.id, title })),
  );
  await backend.sql(`update events set venue_name = 'Old Mill' where id = $1`, [movedEvent]);
  await backend.sql('delete from events where id = $1', [deletedEvent]);
  await app.removeSession();
  const fetchSpy = jest.spyOn(globalThis, 'fetch');
  await readEvents([movedEvent, deletedEvent]);
  expect(fetchSpy).toHaveBeenCalledTimes(1);
  expect([eventStore.event(movedEvent)?.venue_name, eventStore.event(deletedEvent)?.status]).toEqual([
    'Old Mill',
    'deleted',
  ]);
});

test("updates a guest's open page when a suspended event is moved or cancelled", async () => {
  const { eventStore } = await import('./eventStore');
  const { readEvent, refreshViewerStatuses } = await import('./eventReads');
  const { watchSuspendedEvents } = await import('./useSuspendedEventUpdates');
  const { backend, app } = world;
  const [host, guest] = [await backend.person('moves'), await backend.person('reads_on')];
  const id = await backend.insert('events', {
    author_id: host.id,
    title: 'Held back',
    event_date: '2099-01-01',
    venue_name: 'Old Mill',
  });
  await backend.insert('event_rsvps', { event_id: id, user_id: guest.id, status: 'going' });
  await app.signIn(guest);
  await Promise.all([readEvent(id), refreshViewerStatuses([id], guest.id)]);
  const end = watchSuspendedEvents(guest.id);
  await app.listening();
  await backend.sql('update events set auto_hidden = true where id = $1', [id]);
  for (const venue of ['New Mill', 'Newer Mill']) {
    await backend.sql('update events set venue_name = $2 where id = $1', [id, venue]);
    await waitUntil(() => eventStore.event(id)?.venue_name === venue);
    // Reset the state, as on a page that is opened for the first time.
    eventStore.updateViewerStatus(id, { rsvp: null }, Date.now());
  }
  await backend.sql(`update events set status = 'cancelled' where id = $1`, [id]);
  await waitUntil(() => eventStore.event(id)?.status === 'cancelled');
  end();
});

test("doesn't offer a queued Touch Down again after an offline start", async () => {
  const { eventStore } = await import('./eventStore');
  const { refreshViewerStatuses } = await import('./eventReads');
  const { enqueueCheckin } = await import('../data/events/door/checkinQueue');
  const { storage } = await import('../core/store/storage');
  jest.spyOn(console, 'error').mockImplementation(() => {});
  for (const eventId of ['elsewhere', 'bunker']) await enqueueCheckin(storage, { eventId, userId: 'thandi' });
  jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  expect(await refreshViewerStatuses(['bunker', 'elsewhere'], 'thandi')).toBeUndefined();
  expect(['bunker', 'elsewhere'].map((id) => eventStore.viewerStatus(id).isHere)).toEqual([true, false]);
});
