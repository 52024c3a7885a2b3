import { hush, testBackend, until } from '../../core/backend/testing';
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

test('what waits for a connection never reaches whom its writer blocks meanwhile', async () => {
  const { outbox, post } = await import('./outbox');
  const { newBlocks } = await import('../../data/people/newBlocks');
  const { backAgain } = await import('../../core/backend/backAgain');
  const [me, pest] = await Promise.all(['lebo', 'pest'].map((name) => world.backend.person(name)));
  await world.app.signIn(me);
  hush();
  const dead = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  post(me.id, pest.id, { body: 'I am at the corner of Vilakazi' });
  await until(() => outbox.all()[0]?.reason);
  newBlocks.post(me.id, { id: pest.id });
  await until(() => newBlocks.all()[0]?.reason);
  dead.mockRestore();
  backAgain.tell();
  await until(() => !newBlocks.all().length && !outbox.all().length);
  expect(await world.backend.sql('select body from messages where sender_id = $1', [me.id])).toEqual([]);
});

test('a message that is taken back without a connection is said to stand there, and goes once there is one', async () => {
  const { takeBack } = await import('./takenBack');
  const { backAgain } = await import('../../core/backend/backAgain');
  const [me, friend] = await Promise.all(['thabo', 'zinzi'].map((name) => world.backend.person(name)));
  await world.app.signIn(me);
  hush();
  const id = await world.backend.insert('messages', {
    sender_id: me.id,
    recipient_id: friend.id,
    body: 'I am here',
  });
  const dead = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  expect(await takeBack(me.id, id)).toBe(false);
  dead.mockRestore();
  backAgain.tell();
  await until(
    () => world.backend.sql('select deleted_at from messages where id = $1', [id]),
    ([{ deleted_at }]) => deleted_at,
  );
});
