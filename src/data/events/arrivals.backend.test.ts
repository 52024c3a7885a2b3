import { testBackend } from '../../core/backend/testing';

const world = testBackend();

test('friends are named as they come in; strangers and whoever hides never are, not to the team either', async () => {
  const { readArrivals } = await import('./arrivals');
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

  const named = async () => (await readArrivals(event))?.map(({ username }) => username).sort();
  await app.signIn(viewer);
  expect(await named()).toEqual(['friend']);
  await app.signIn(host);
  expect(await named()).toEqual(['friend', 'stranger']);
});
