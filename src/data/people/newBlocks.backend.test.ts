import { backAgain } from '../../core/backend/backAgain';
import { hush, loseAnswers, testBackend, until } from '../../core/backend/testing';

const world = testBackend();

test('a block that was stored without an answer, and taken back since, does not come again', async () => {
  const { BlockManager } = await import('./blockManager');
  const { newBlocks } = await import('./newBlocks');
  const { backend, app } = world;
  const [me, other] = [await backend.person('lebo'), await backend.person('pest')];
  const blocks = () => backend.sql('select blocked_id from user_blocks where blocker_id = $1', [me.id]);
  await app.signIn(me);
  hush();
  loseAnswers('user_blocks', 2);
  newBlocks.post(me.id, { id: other.id, name: 'pest' });
  await until(() => newBlocks.all()[0]?.reason);
  expect(await blocks()).toHaveLength(1);
  expect(await BlockManager.unblock(me.id, other.id)).toBe(true);
  backAgain.tell();
  await new Promise((resolve) => setTimeout(resolve, 1000));
  expect(await blocks()).toEqual([]);
});
