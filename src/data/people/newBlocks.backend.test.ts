import { backendReconnected } from '../../core/backend/connectionSignals';
import { dropResponses, muteConsoleErrors, testBackend, waitUntil } from '../../core/backend/testing';

const world = testBackend();

test("doesn't repeat a block that was removed meanwhile", async () => {
  const { BlockManager } = await import('./blockManager');
  const { blockOutbox } = await import('./blockOutbox');
  const { backend, app } = world;
  const [me, other] = [await backend.person('lebo'), await backend.person('pest')];
  const blocks = () => backend.sql('select blocked_id from user_blocks where blocker_id = $1', [me.id]);
  await app.signIn(me);
  muteConsoleErrors();
  dropResponses('user_blocks', 3);
  blockOutbox.post(me.id, { id: other.id, name: 'pest' });
  await waitUntil(() => blockOutbox.all()[0]?.reason);
  expect(await blocks()).toHaveLength(1);
  expect(await BlockManager.unblock(me.id, other.id)).toBe(true);
  backendReconnected.emit();
  await new Promise((resolve) => setTimeout(resolve, 1000));
  expect(await blocks()).toEqual([]);
});
