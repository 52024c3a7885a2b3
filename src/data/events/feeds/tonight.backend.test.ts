import { testBackend, waitUntil } from '../../../core/backend/testing';

const world = testBackend();

test('names guests only to friends and the host', async () => {
  const { readEventTonight } = await import('./eventTonight');
  const { backend, app } = world;
  const names = ['host', 'viewer', 'friend', 'stranger', 'hiding', 'hid_later'] as const;
  const [host, viewer, ...guests] = await Promise.all(names.map((name) => backend.person(name)));
  const [friend, , hiding, hidLater] = guests;
  const event = await backend.insert('events', { author_id: host.id, title: 'Kwela night' });
  for (const { id } of [friend, hiding, hidLater]) {
    await backend.insert('follows', { follower_id: id, following_id: viewer.id });
    await backend.insert('follows', { follower_id: viewer.id, following_id: id });
  }
  for (const guest of guests) {
    const mode = guest === hiding ? 'ghost' : 'public';
    await backend.sql(`update profiles set identity_mode = $1 where id = $2`, [mode, guest.id]);
    await backend.insert('event_rsvps', { event_id: event, user_id: guest.id, status: 'going' });
    await backend.insert('event_checkins', { event_id: event, user_id: guest.id });
  }
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [hidLater.id]);

  const readNames = async (userId: string | null) =>
    (await readEventTonight(event, userId, 'arrivals'))?.map(({ username }) => username).sort();
  await app.signIn(viewer);
  expect(await readNames(viewer.id)).toEqual(['friend']);
  await app.signIn(host);
  expect(await readNames(host.id)).toEqual(['friend', 'stranger']);
  await app.removeSession();
  expect(await readNames(null)).toEqual([]);
  expect(await readEventTonight(event, null, 'door')).toBe(4);
  // Door staff count as attendees if their RSVP is "going".
  for (const status of ['going', 'maybe']) {
    const { id } = await backend.person(status);
    await backend.insert('event_roles', { event_id: event, user_id: id, role: 'scanner' });
    await backend.insert('event_rsvps', { event_id: event, user_id: id, status });
  }
  const { readEventCounts } = await import('../eventCounts');
  expect(await readEventCounts(event)).toMatchObject({ door: 4, came: 5 });
});

test('shares a response between sections until the data changes', async () => {
  const { watchEventBroadcasts } = await import('../eventBroadcasts');
  const { readEventTonight } = await import('./eventTonight');
  const { backend, app } = world;
  const host = await backend.person('dj');
  const event_id = await backend.insert('events', { author_id: host.id, title: 'Kwela night' });
  let updateCount = 0;
  const end = watchEventBroadcasts(event_id, { kind: 'playing', read: () => updateCount++ });
  await app.listening();
  expect(await readEventTonight(event_id, null, 'door')).toBe(0);
  await backend.insert('event_now_playing', { event_id, artist_name: 'Oskido' });
  await waitUntil(() => updateCount === 1);
  expect(await readEventTonight(event_id, null, 'playing')).toMatchObject({ artist_name: 'Oskido' });
  end();
});
