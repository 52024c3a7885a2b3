import { useEffect, useEffectEvent } from 'react';
import { debounce } from '../../data/kit/debounce';
import { keptUnder } from '../../data/kit/keptUnder';
import { usePages } from '../../data/kit/usePages';
import { type Conversation, MessageManager } from '../../data/messages/messageManager';
import { ownMessages } from '../../data/messages/ownMessages';
import type { DirectMessage } from '../../data/records';
import { BY_NEWEST, partnerOf, withMessage } from './conversations';

/** Messages that come together cause one load. */
const JOIN_MS = 300;
/** All that the backend answers. */
const MOST = 200;

/** The signed-in person's conversations, the latest first, kept so by what is sent and received. */
export function useConversations(userId: string) {
  const list = usePages<Conversation>(`chats ${userId}`, () => MessageManager.getConversations(userId), {
    ...BY_NEWEST,
    size: MOST,
    kept: keptUnder(`@zuzez_convos_${userId}_v1`),
  });
  const reload = useEffectEvent(list.reload);
  const hear = useEffectEvent((message: Partial<DirectMessage>) => {
    const partnerId = partnerOf(message, userId);
    list.change((one) => (one.partnerId === partnerId ? (withMessage(one, message) ?? one) : one));
    const shown = list.rows.find((one) => one.partnerId === partnerId);
    return !!shown && withMessage(shown, message) !== null;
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
  return list;
}
