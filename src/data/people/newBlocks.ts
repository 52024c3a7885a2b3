import { tell } from '../../core/tell';
import { ReelsObservers } from '../kit/observers';
import { createOutbox } from '../kit/outbox';
import { BlockManager } from './blockManager';
import { reportsLeft } from './newReports';

/** So long a screen waits for the answer before it says how things stand. */
const PATIENCE_MS = 2000;

/** Screens that wait for a block, by whom it is about. */
const waiting = new Map<string, (isStored: boolean) => void>();

/** Blocks on their way: they go on when the app is closed, and without a connection once there is one. */
export const newBlocks = createOutbox<{ name?: string | null }, true>({
  name: 'block',
  line: ({ id }) => id,
  async deliver({ id, userId }) {
    await reportsLeft(userId);
    if (await BlockManager.block(userId, id)) return true;
    throw new Error('refused');
  },
  // One that is stored without an answer is sent once more: open screens hear of it then.
  find: async ({ id, userId }) => ((await BlockManager.isBlocked(userId, id)) === false ? null : undefined),
  onRefused({ id }) {
    newBlocks.drop(id);
    tell('Could not block. Try again.', 'error');
    waiting.get(id)?.(false);
  },
});
newBlocks.onStored((_, { id, name }) => {
  const answer = waiting.get(id);
  if (answer) answer(true);
  else tell(blockedText(name));
});
// Taken back since, on whatever device.
ReelsObservers.subscribe('user_block_changed', ({ userId, isBlocked }) => {
  if (!isBlocked) newBlocks.drop(userId);
});

export const blockedText = (name?: string | null) =>
  `@${name || 'user'} blocked — you won't see their content`;

/** Answers whether it is stored by now; if not, the reason was told. */
export async function blockPerson(userId: string, id: string, name?: string | null): Promise<boolean> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const isStored = await new Promise<boolean>((resolve) => {
    waiting.set(id, resolve);
    timer = setTimeout(() => {
      tell(`@${name || 'user'} is not blocked yet. It happens by itself once you are connected.`, 'warning');
      resolve(false);
    }, PATIENCE_MS);
    newBlocks.post(userId, { id, name });
  });
  clearTimeout(timer);
  waiting.delete(id);
  return isStored;
}
