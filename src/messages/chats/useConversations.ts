import { useEffect, useEffectEvent, useState } from 'react';
import { usePause } from '../../core/hooks/usePause';
import { debounce } from '../../data/kit/debounce';
import { keptUnder } from '../../data/kit/keptUnder';
import { usePages } from '../../data/kit/usePages';
import { type Conversation, MessageManager } from '../../data/messages/messageManager';
import { ownMessages } from '../../data/messages/ownMessages';
import { useSignals } from '../../data/people/useSignals';
import type { DirectMessage } from '../../data/records';
import { withFurther } from '../withFurther';
import { BY_NEWEST, isUnread, partnerOf, search, withMessage } from './conversations';

/** Messages that come together cause one load. */
const JOIN_MS = 300;
/** All that most people have. */
const NEWEST = 200;

/**
 * The signed-in person's conversations, the latest first, kept so by what is sent and received. Where there are others
 * than the newest, the backend looks for a name or for what is unread among all of them.
 */
export function useConversations(userId: string) {
  const [text, setText] = useState('');
  const [isUnreadOnly, setUnreadOnly] = useState(false);
  // The list shows "@naledi"; phones add a blank to what they suggest.
  const name = text.trim().replace(/^@/, '');
  const asked = usePause(name);
  const list = usePages<Conversation>(
    `chats ${userId}`,
    ({ size, from }) => MessageManager.getConversations(userId, { size, from }),
    { ...BY_NEWEST, size: NEWEST, kept: keptUnder(`@zuzez_convos_${userId}_v1`) },
  );
  const isFurther = list.hasMore && (!!name || isUnreadOnly);
  const further = usePages<Conversation>(
    isFurther ? `chats ${userId} further` : null,
    ({ size, from }) =>
      MessageManager.getConversations(userId, { size, from, name: asked, isUnread: isUnreadOnly }),
    { ...BY_NEWEST, part: `${isUnreadOnly} ${asked}` },
  );
  const wanted = (rows: Conversation[]) => search(rows, name).filter((one) => !isUnreadOnly || isUnread(one));
  const found = withFurther(list, wanted(list.rows), further, BY_NEWEST.idOf);

  const partners = list.rows.map(({ partnerId }) => partnerId);
  useSignals('chat_partners', partners, ({ user_id, is_online, last_seen }) => {
    for (const { change } of [list, further])
      change((one) =>
        one.partnerId === user_id ? { ...one, partner: { ...one.partner, is_online, last_seen } } : one,
      );
  });

  const reload = useEffectEvent(isFurther ? found.reload : list.reload);
  const hear = useEffectEvent((message: Partial<DirectMessage>) => {
    const partnerId = partnerOf(message, userId);
    for (const { change } of [list, further])
      change((one) => (one.partnerId === partnerId ? (withMessage(one, message) ?? one) : one));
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
  return {
    ...list,
    /** What was asked for of them. */
    found: isFurther
      ? { ...found, rows: wanted(found.rows), state: asked === name ? found.state : ('loading' as const) }
      : { ...list, rows: wanted(list.rows) },
    /** More than anybody looks through. */
    isMany: list.rows.length >= NEWEST,
    text,
    setText,
    isUnreadOnly,
    setUnreadOnly,
  };
}
