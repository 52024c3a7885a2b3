import { testBackend, until } from '../../core/backend/testing';
import { clockText, HOUR } from '../../core/time/time';

// It asks the phone what stands before its owner.
jest.mock('../../shell/inFront', () => ({}));

const world = testBackend();

test('a position that waited for a connection says of when it is', async () => {
  const { post } = await import('./outbox');
  const [me, friend] = await Promise.all(['naledi', 'sipho'].map((name) => world.backend.person(name)));
  await world.app.signIn(me);
  const place = { message_type: 'location', latitude: -26.2, longitude: 28.04 };
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() - 2 * HOUR);
  const { created_at } = post(me.id, friend.id, { ...place, body: 'Shared location' });
  clock.mockRestore();
  post(me.id, friend.id, { ...place, body: 'Shared location' });
  const stored = await until(
    () => world.backend.sql('select body from messages order by created_at'),
    (rows) => rows.length === 2,
  );
  expect(stored.map(({ body }) => body)).toEqual([
    `My location at ${clockText(created_at)}`,
    'Shared location',
  ]);
});
