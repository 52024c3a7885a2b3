import { useEffect, useEffectEvent, useState } from 'react';
import { usePages } from '../../data/kit/usePages';
import { MessageManager } from '../../data/messages/messageManager';
import { ownMessages } from '../../data/messages/ownMessages';
import type { DirectMessage } from '../../data/records';
import { compareNewestFirst } from '../thread/compareNewestFirst';
import { messageOutbox } from './messageOutbox';

export type MessagePatch = Pick<DirectMessage, 'id'> & Partial<DirectMessage>;

const PAGE_SIZE = 100;
/** Time after which a realtime copy is discarded if the backend hasn't confirmed it. */
const COPY_TTL_MS = 10_000;

interface StoredMessageListeners {
  /** Called for a partner's message that this device hasn't seen before. */
  onArrival: () => void;
  /** Called for an own message that was just sent from this device. */
  onStored: (message: DirectMessage) => void;
}

const reversed = (rows: DirectMessage[]) => [...rows].reverse();

/** Stored messages of a conversation: fetched, live, and refetched after a connection loss. */
export function useStoredMessages(
  userId: string,
  partnerId: string,
  { onArrival, onStored }: StoredMessageListeners,
) {
  const list = usePages<DirectMessage>(
    `thread ${userId} ${partnerId}`,
    async ({ size, after }) => {
      const rows = await MessageManager.fetchThread(userId, partnerId, size, after);
      return rows && reversed(rows);
    },
    {
      order: compareNewestFirst,
      size: PAGE_SIZE,
      persisted: {
        read: async () => reversed((await MessageManager.readCachedThread(userId, partnerId)) ?? []),
        save: (rows) => void MessageManager.cacheThread(userId, partnerId, reversed(rows)),
      },
    },
  );
  /**
   * Realtime copies of the partner's messages, shown until the backend delivers them. They never replace
   * stored messages.
   */
  const [copies, setCopies] = useState<DirectMessage[]>([]);
  const unconfirmedCopies = copies.filter(({ id }) => !list.rows.some((row) => row.id === id));
  const dropCopy = (removedId: string) => setCopies((now) => now.filter(({ id }) => id !== removedId));

  /**
   * Applies changes to the loaded messages that meet `condition`; ignores changes to messages that aren't
   * loaded.
   */
  const applyChanges = (changes: MessagePatch[], condition = (_: DirectMessage) => true) => {
    for (const change of changes) {
      if (change.deleted_at) {
        list.remove(change.id);
        dropCopy(change.id);
      } else list.change((row) => (row.id === change.id && condition(row) ? { ...row, ...change } : row));
    }
  };

  const onRow = useEffectEvent((row: MessagePatch, isNew: boolean) => {
    if (!isNew) return applyChanges([row]);
    const isFromPartner = row.sender_id === partnerId;
    if (!isFromPartner && row.recipient_id !== partnerId) return;
    const isKnown = list.rows.some(({ id }) => id === row.id);
    list.addNew(row as DirectMessage);
    if (isFromPartner && !isKnown) onArrival();
  });
  const refetch = useEffectEvent(list.reload);
  const onSent = useEffectEvent((message: DirectMessage) => {
    if (message.recipient_id !== partnerId) return;
    list.addNew(message);
    onStored(message);
  });
  useEffect(() => {
    const cleanups = [
      ownMessages.watch(userId, {
        onRow: (row, isNew) => onRow(row, isNew),
        onReturn: () => refetch(),
      }),
      messageOutbox.onStored((message) => onSent(message)),
    ];
    return () => {
      for (const end of cleanups) end();
    };
  }, [userId, partnerId]);

  const storedMessages = reversed(list.rows);
  return {
    /** Oldest first, without gaps. */
    storedMessages,
    /** Includes the partner's realtime copies. */
    rows: unconfirmedCopies.length
      ? reversed([...unconfirmedCopies, ...list.rows].sort(compareNewestFirst))
      : storedMessages,
    hasOlder: list.hasMore,
    state: list.state,
    applyChanges,
    hide: list.hide,
    addCopy(message: DirectMessage) {
      setCopies((now) => (now.some(({ id }) => id === message.id) ? now : [...now, message]));
      setTimeout(() => dropCopy(message.id), COPY_TTL_MS);
    },
    loadOlder: list.more,
    reload: list.reload,
  };
}
