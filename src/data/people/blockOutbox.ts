import { showToast } from '../../core/toast';
import { ReelsObservers } from '../kit/observers';
import { createOutbox } from '../kit/outbox';
import { BlockManager } from './blockManager';
import { flushReports } from './reportOutbox';

/** So long a screen waits for the answer before it says how things stand. */
const CONFIRM_TIMEOUT_MS = 2000;

/** Screens that wait for a block, by whom it is about. */
const confirmCallbacks = new Map<string, (isStored: boolean) => void>();

/** Blocks on their way: they go on when the app is closed, and without a connection once there is one. */
export const blockOutbox = createOutbox<{ name?: string | null }, true>({
  name: 'block',
  queueOf: ({ id }) => id,
  async deliver({ id, userId }) {
    await flushReports(userId);
    if (await BlockManager.block(userId, id)) return true;
    throw new Error('refused');
  },
  // One that is stored without an answer is sent once more: open screens hear of it then.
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
// Taken back since, on whatever device.
ReelsObservers.subscribe('user_block_changed', ({ userId, isBlocked }) => {
  if (!isBlocked) blockOutbox.drop(userId);
});

export const blockedMessage = (name?: string | null) =>
  `@${name || 'user'} blocked — you won't see their content`;

/** Answers whether it is stored by now; if not, the reason was told. */
export async function blockPerson(userId: string, id: string, name?: string | null): Promise<boolean> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const isStored = await new Promise<boolean>((resolve) => {
    confirmCallbacks.set(id, resolve);
    timer = setTimeout(() => {
      showToast(
        `@${name || 'user'} is not blocked yet. It happens by itself once you are connected.`,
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
