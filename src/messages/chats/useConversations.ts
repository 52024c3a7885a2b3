import { useEffect, useEffectEvent } from 'react';
import { debounce } from '../../data/kit/debounce';
import { MessageManager } from '../../data/messages/messageManager';
import { ownMessages } from '../../data/messages/ownMessages';
import type { DirectMessage } from '../../data/records';
import { useKeptList } from '../useKeptList';
import { withMessage } from './conversations';

/** Messages that come together cause one load. */
const JOIN_MS = 300;

/** The signed-in person's conversations, the latest first, kept so by what is sent and received. */
export function useConversations(userId: string) {
  const kept = useKeptList(`@zuzez_convos_${userId}_v1`, () => MessageManager.getConversations(userId));
  const reload = useEffectEvent(kept.reload);
  const hear = useEffectEvent((message: Partial<DirectMessage>) => {
    kept.change((list) => withMessage(list, message, userId) ?? list);
    return withMessage(kept.list ?? [], message, userId) !== null;
  });
  useEffect(() => {
    const soon = debounce(() => reload(), JOIN_MS);
    return ownMessages.watch(userId, {
      onRow: (message) => {
        if (!hear(message)) soon();
      },
      onReturn: soon,
    });
  }, [userId]);
  return kept;
}
