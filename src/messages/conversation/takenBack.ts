import { tell } from '../../core/tell';
import { createOutbox } from '../../data/kit/outbox';
import { MessageManager } from '../../data/messages/messageManager';

/** So long a conversation waits for the answer before it says how things stand. */
const PATIENCE_MS = 2000;

/** Conversations that wait for an answer, by the message. */
const waiting = new Map<string, (isGone: boolean) => void>();

/** Messages that are being taken back: it goes on when the app is closed, and without a connection once there is one. */
export const takenBack = createOutbox<object, true>({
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
    takenBack.drop(id);
    tell('Could not delete this message. Try again.', 'error');
    waiting.get(id)?.(false);
  },
});
takenBack.onStored((_, { id }) => waiting.get(id)?.(true));

/** Answers whether nobody reads it any more; if not, the reason was told. */
export async function takeBack(userId: string, id: string): Promise<boolean> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const isGone = await new Promise<boolean>((resolve) => {
    waiting.set(id, resolve);
    timer = setTimeout(() => {
      tell(
        'Not deleted yet: they can still read it. It happens by itself once you are connected.',
        'warning',
      );
      resolve(false);
    }, PATIENCE_MS);
    takenBack.post(userId, { id });
  });
  clearTimeout(timer);
  waiting.delete(id);
  return isGone;
}
