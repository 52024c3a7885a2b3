/*
 * Loads a user's conversations, keeps them current and narrows them by name and unread state. The
 * first list is persisted and filtered on the device; a second, searching list joins in only while
 * the first has more pages and a filter is set. Live messages and profile signals are applied to
 * both lists in place. Whatever can't be applied that way leads to a debounced reload.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useDebouncedValue } from '../../core/hooks/useDebouncedValue';
import { debounce } from '../../data/kit/debounce';
import { persistedList } from '../../data/kit/persistedList';
import { usePages } from '../../data/kit/usePages';
import { type Conversation, MessageManager } from '../../data/messages/messageManager';
import { ownMessages } from '../../data/messages/ownMessages';
import { useProfileSignals } from '../../data/people/useProfileSignals';
import type { DirectMessage } from '../../data/records';
import { withSearchResults } from '../withSearchResults';
import {
  applyMessage,
  CONVERSATION_LIST_OPTIONS,
  filterConversations,
  isUnread,
  partnerIdOf,
} from './conversations';

/** Debounces the refetch for messages that arrive together. */
const REFETCH_DEBOUNCE_MS = 300;
/** Covers all conversations of most users. */
const FIRST_PAGE_SIZE = 200;

/**
 * The user's conversations, newest first, updated live. If there are more than the first page, searches and
 * the unread filter also query the backend.
 */
export function useConversations(userId: string) {
  const [text, setText] = useState('');
  const [isUnreadOnly, setUnreadOnly] = useState(false);
  // The list shows "@naledi", and keyboards add a space after suggestions.
  const name = text.trim().replace(/^@/, '');
  const debouncedName = useDebouncedValue(name);
  const list = usePages<Conversation>(
    `chats ${userId}`,
    ({ size, from }) => MessageManager.getConversations(userId, { size, from }),
    {
      ...CONVERSATION_LIST_OPTIONS,
      size: FIRST_PAGE_SIZE,
      persisted: persistedList(`@zuzez_convos_${userId}_v1`),
    },
  );
  // Without further pages, the loaded rows are complete and filtering them is enough.
  const isSearchingBackend = list.hasMore && (!!name || isUnreadOnly);
  // The key stays the same while the user types; `refetchKey` carries the change, for example
  // 'true nal' for unread conversations matching 'nal'.
  const searchPages = usePages<Conversation>(
    isSearchingBackend ? `chats ${userId} further` : null,
    ({ size, from }) =>
      MessageManager.getConversations(userId, { size, from, name: debouncedName, isUnread: isUnreadOnly }),
    { ...CONVERSATION_LIST_OPTIONS, refetchKey: `${isUnreadOnly} ${debouncedName}` },
  );
  // Applied to backend rows as well, since a live change can mark a row as read after it was
  // fetched.
  const matching = (rows: Conversation[]) =>
    filterConversations(rows, name).filter((conversation) => !isUnreadOnly || isUnread(conversation));
  const results = withSearchResults(list, matching(list.rows), searchPages, CONVERSATION_LIST_OPTIONS.idOf);

  const partners = list.rows.map(({ partnerId }) => partnerId);
  // Other conversations are returned as the same object, so their memoized rows don't render
  // again.
  useProfileSignals('chat_partners', partners, ({ user_id, is_online, last_seen }) => {
    for (const { change } of [list, searchPages])
      change((conversation) =>
        conversation.partnerId === user_id
          ? { ...conversation, partner: { ...conversation.partner, is_online, last_seen } }
          : conversation,
      );
  });

  const reload = useEffectEvent(isSearchingBackend ? results.reload : list.reload);
  // Returns false if a refetch is needed: the partner isn't among the loaded rows, or applyMessage
  // gave null. In the latter case the old row stays until the reload replaces it.
  const applyChange = useEffectEvent((message: Partial<DirectMessage>) => {
    const partnerId = partnerIdOf(message, userId);
    for (const { change } of [list, searchPages])
      change((conversation) =>
        conversation.partnerId === partnerId
          ? (applyMessage(conversation, message) ?? conversation)
          : conversation,
      );
    const loadedConversation = list.rows.find((conversation) => conversation.partnerId === partnerId);
    return !!loadedConversation && applyMessage(loadedConversation, message) !== null;
  });
  // Depends on `userId` alone: the effect events see the current lists and filter, so typing
  // doesn't end and restart the subscription.
  useEffect(() => {
    const refetchSoon = debounce(() => reload(), REFETCH_DEBOUNCE_MS);
    return ownMessages.watch(userId, {
      onRow: (message) => {
        if (!applyChange(message)) refetchSoon();
      },
      onReturn: refetchSoon,
    });
  }, [userId]);
  // `rows` stays unfiltered for the request count, while `results` is what the list shows. Until
  // the debounced name has caught up, the state is 'loading', so that missing rows aren't taken
  // for 'no match'.
  return {
    ...list,
    /** Conversations that match the search and filter. */
    results: isSearchingBackend
      ? {
          ...results,
          rows: matching(results.rows),
          state: debouncedName === name ? results.state : ('loading' as const),
        }
      : { ...list, rows: matching(list.rows) },
    /** Too many conversations to find one by scrolling. */
    hasMany: list.rows.length >= FIRST_PAGE_SIZE,
    text,
    setText,
    isUnreadOnly,
    setUnreadOnly,
  };
}
