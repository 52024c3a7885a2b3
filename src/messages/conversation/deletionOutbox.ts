import { showToast } from '../../core/toast';
import { createOutbox } from '../../data/kit/outbox';
import { MessageManager } from '../../data/messages/messageManager';

/** Time to wait for the deletion before telling the user that it is pending. */
const RESPONSE_TIMEOUT_MS = 2000;

/** Callbacks of conversations that wait for a deletion, by message id. */
const pendingDeletions = new Map<string, (isGone: boolean) => void>();

/** Queue of message deletions; it retries after app restarts and connection losses. */
export const deletionOutbox = createOutbox<object, true>({
  name: 'back',
  async deliver({ id, userId }) {
    if (await MessageManager.deleteMessage(id, userId)) return true;
    throw new Error('refused');
  },
  async find({ id }) {
    const message = await MessageManager.find(id);
    if (message === undefined) return undefined;
    return !message || message.deleted_at ? true : null;
  },
  onRefused({ id }) {
    deletionOutbox.drop(id);
    showToast('Could not delete this message. Try again.', 'error');
    pendingDeletions.get(id)?.(false);
  },
});
deletionOutbox.onStored((_, { id }) => pendingDeletions.get(id)?.(true));

/** Deletes a message. Returns whether it was deleted; if not, a toast has shown the reason. */
export async function deleteMessage(userId: string, id: string): Promise<boolean> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const isGone = await new Promise<boolean>((resolve) => {
    pendingDeletions.set(id, resolve);
    timer = setTimeout(() => {
      showToast(
        'Not deleted yet: they can still read it. It will be deleted once you are connected.',
        'warning',
      );
      resolve(false);
    }, RESPONSE_TIMEOUT_MS);
    deletionOutbox.post(userId, { id });
  });
  clearTimeout(timer);
  pendingDeletions.delete(id);
  return isGone;
}
