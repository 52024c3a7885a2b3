import { useEffect, useEffectEvent, useState } from 'react';
import { usePages } from '../../data/kit/usePages';
import { MessageManager } from '../../data/messages/messageManager';
import { ownMessages } from '../../data/messages/ownMessages';
import type { DirectMessage } from '../../data/records';
import { compareNewestFirst } from '../thread/compareNewestFirst';
import { messageOutbox } from './messageOutbox';

export type MessageChange = Pick<DirectMessage, 'id'> & Partial<DirectMessage>;

const PAGE_SIZE = 100;
/** What the backend doesn't bring by then was never sent. */
const COPY_TTL_MS = 10_000;

interface StoredMessageListeners {
  /** A new message of the partner, on this device for the first time. */
  onArrival: () => void;
  /** One's own, stored just now from here. */
  onStored: (message: DirectMessage) => void;
}

const reversed = (rows: DirectMessage[]) => [...rows].reverse();

/** What two people have written to each other and the backend has: read, live, and caught up with after a gap. */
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
        read: async () => reversed((await MessageManager.keptThread(userId, partnerId)) ?? []),
        save: (rows) => void MessageManager.keepThread(userId, partnerId, reversed(rows)),
      },
    },
  );
  /** The partner's own copies: they stand in until the backend is heard, and never for what is known. */
  const [copies, setCopies] = useState<DirectMessage[]>([]);
  const unconfirmedCopies = copies.filter(({ id }) => !list.rows.some((row) => row.id === id));
  const dropCopy = (removedId: string) => setCopies((now) => now.filter(({ id }) => id !== removedId));

  /** Lays what changed over what is known, if it still holds there; of other messages nothing is heard. */
  const applyChanges = (changes: MessageChange[], condition = (_: DirectMessage) => true) => {
    for (const change of changes) {
      if (change.deleted_at) {
        list.remove(change.id);
        dropCopy(change.id);
      } else list.change((row) => (row.id === change.id && condition(row) ? { ...row, ...change } : row));
    }
  };

  const onRow = useEffectEvent((row: MessageChange, isNew: boolean) => {
    if (!isNew) return applyChanges([row]);
    const isTheirs = row.sender_id === partnerId;
    if (!isTheirs && row.recipient_id !== partnerId) return;
    const isKnown = list.rows.some(({ id }) => id === row.id);
    list.addNew(row as DirectMessage);
    if (isTheirs && !isKnown) onArrival();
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
    /** Oldest first, without a gap. */
    stored: storedMessages,
    /** With the partner's copies. */
    rows: unconfirmedCopies.length
      ? reversed([...unconfirmedCopies, ...list.rows].sort(compareNewestFirst))
      : storedMessages,
    hasOlder: list.hasMore,
    state: list.state,
    lay: applyChanges,
    hide: list.hide,
    addCopy(message: DirectMessage) {
      setCopies((now) => (now.some(({ id }) => id === message.id) ? now : [...now, message]));
      setTimeout(() => dropCopy(message.id), COPY_TTL_MS);
    },
    loadOlder: list.more,
    reload: list.reload,
  };
}
