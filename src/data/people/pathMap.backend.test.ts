import { testBackend } from '../../core/backend/testing';
import { addDays, localDay } from '../../core/time/time';

const world = testBackend();

test('shows only current and upcoming events on the path map', async () => {
  const { readPathMap } = await import('./pathMap');
  const [me, host] = [await world.backend.person('walker'), await world.backend.person('host')];
  await world.app.signIn(me);
  const today = localDay();
  for (const [title, from, to] of [
    ['Festival', -2, 1],
    ['Last week', -7, -6],
    ['Tomorrow', 1, null],
  ] as const) {
    const event_id = await world.backend.insert('events', {
      author_id: host.id,
      title,
      event_date: addDays(today, from),
      end_date: to && addDays(today, to),
      event_time: '10:00',
      end_time: '22:00',
      lat: -26.2,
      lon: 28,
    });
    await world.backend.insert('event_rsvps', { event_id, user_id: me.id, status: 'going' });
  }
  const map = await readPathMap(me.id);
  expect(map?.stops.map(({ events }) => events.title)).toEqual(['Festival', 'Tomorrow']);
});
