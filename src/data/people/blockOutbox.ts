import { showToast } from '../../core/toast';
import { ReelsObservers } from '../kit/observers';
import { createOutbox } from '../kit/outbox';
import { BlockManager } from './blockManager';
import { flushReports } from './reportOutbox';

/** Time after which the screen shows that the block is still pending. */
const CONFIRM_TIMEOUT_MS = 2000;

/** Callbacks of screens that wait for a block, by blocked user ID. */
const confirmCallbacks = new Map<string, (isStored: boolean) => void>();

/** Blocks that are being stored. They are retried after a reconnect and after a restart. */
export const blockOutbox = createOutbox<{ name?: string | null }, true>({
  name: 'block',
  queueOf: ({ id }) => id,
  async deliver({ id, userId }) {
    await flushReports(userId);
    if (await BlockManager.block(userId, id)) return true;
    throw new Error('refused');
  },
  // Send an already stored block again, because its success also updates open screens.
  find: async ({ id, userId }) => ((await BlockManager.isBlocked(userId, id)) === false ? null : undefined),
  onRefused({ id }) {
    blockOutbox.drop(id);
    showToast('Could not block. Try again.', 'error');
    confirmCallbacks.get(id)?.(false);
  },
});
blockOutbox.onStored((_, { id, name }) => {
  const onConfirmed = confirmCallbacks.get(id);
  if (onConfirmed) onConfirmed(true);
  else showToast(blockedMessage(name));
});
// The user was unblocked, possibly on another device.
ReelsObservers.subscribe('user_block_changed', ({ userId, isBlocked }) => {
  if (!isBlocked) blockOutbox.drop(userId);
});

export const blockedMessage = (name?: string | null) =>
  `@${name || 'user'} blocked — you won't see their content`;

/** Blocks a user. Returns whether that is stored; otherwise a toast has explained why. */
export async function blockPerson(userId: string, id: string, name?: string | null): Promise<boolean> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const isStored = await new Promise<boolean>((resolve) => {
    confirmCallbacks.set(id, resolve);
    timer = setTimeout(() => {
      showToast(
        `@${name || 'user'} is not blocked yet. We'll do it as soon as you are back online.`,
        'warning',
      );
      resolve(false);
    }, CONFIRM_TIMEOUT_MS);
    blockOutbox.post(userId, { id, name });
  });
  clearTimeout(timer);
  confirmCallbacks.delete(id);
  return isStored;
}
