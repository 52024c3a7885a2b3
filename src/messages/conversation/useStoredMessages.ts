import { useEffect, useEffectEvent, useState } from 'react';
import { usePages } from '../../data/kit/usePages';
import { MessageManager } from '../../data/messages/messageManager';
import { ownMessages } from '../../data/messages/ownMessages';
import type { DirectMessage } from '../../data/records';
import { newestFirst } from '../thread/newestFirst';
import { outbox } from './outbox';

export type Change = Pick<DirectMessage, 'id'> & Partial<DirectMessage>;

const PAGE = 100;
/** What the backend doesn't bring by then was never sent. */
const COPY_STANDS_MS = 10_000;

interface Heard {
  /** A new message of the partner, on this device for the first time. */
  onArrival: () => void;
  /** One's own, stored just now from here. */
  onStored: (message: DirectMessage) => void;
}

const turned = (rows: DirectMessage[]) => [...rows].reverse();

/** What two people have written to each other and the backend has: read, live, and caught up with after a gap. */
export function useStoredMessages(userId: string, partnerId: string, { onArrival, onStored }: Heard) {
  const list = usePages<DirectMessage>(
    `thread ${userId} ${partnerId}`,
    async ({ size, after }) => {
      const rows = await MessageManager.fetchThread(userId, partnerId, size, after);
      return rows && turned(rows);
    },
    {
      order: newestFirst,
      size: PAGE,
      kept: {
        read: async () => turned((await MessageManager.keptThread(userId, partnerId)) ?? []),
        save: (rows) => void MessageManager.keepThread(userId, partnerId, turned(rows)),
      },
    },
  );
  /** The partner's own copies: they stand in until the backend is heard, and never for what is known. */
  const [copies, setCopies] = useState<DirectMessage[]>([]);
  const waiting = copies.filter(({ id }) => !list.rows.some((row) => row.id === id));
  const dropCopy = (gone: string) => setCopies((now) => now.filter(({ id }) => id !== gone));

  /** Lays what changed over what is known, if it still holds there; of other messages nothing is heard. */
  const lay = (changes: Change[], holds = (_: DirectMessage) => true) => {
    for (const change of changes) {
      if (change.deleted_at) {
        list.remove(change.id);
        dropCopy(change.id);
      } else list.change((row) => (row.id === change.id && holds(row) ? { ...row, ...change } : row));
    }
  };

  const hear = useEffectEvent((row: Change, isNew: boolean) => {
    if (!isNew) return lay([row]);
    const isTheirs = row.sender_id === partnerId;
    if (!isTheirs && row.recipient_id !== partnerId) return;
    const isKnown = list.rows.some(({ id }) => id === row.id);
    list.addNew(row as DirectMessage);
    if (isTheirs && !isKnown) onArrival();
  });
  const renew = useEffectEvent(list.reload);
  const take = useEffectEvent((message: DirectMessage) => {
    if (message.recipient_id !== partnerId) return;
    list.addNew(message);
    onStored(message);
  });
  useEffect(() => {
    const ends = [
      ownMessages.watch(userId, {
        onRow: (row, isNew) => hear(row, isNew),
        onReturn: () => renew(),
      }),
      outbox.onStored((message) => take(message)),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [userId, partnerId]);

  const stored = turned(list.rows);
  return {
    /** Oldest first, without a gap. */
    stored,
    /** With the partner's copies. */
    rows: waiting.length ? turned([...waiting, ...list.rows].sort(newestFirst)) : stored,
    hasOlder: list.hasMore,
    state: list.state,
    lay,
    hide: list.hide,
    copy(message: DirectMessage) {
      setCopies((now) => (now.some(({ id }) => id === message.id) ? now : [...now, message]));
      setTimeout(() => dropCopy(message.id), COPY_STANDS_MS);
    },
    loadOlder: list.more,
    reload: list.reload,
  };
}
