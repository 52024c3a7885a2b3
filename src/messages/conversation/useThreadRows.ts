import { useEffect, useEffectEvent } from 'react';
import { usePages } from '../../data/kit/usePages';
import { MessageManager } from '../../data/messages/messageManager';
import { ownMessages } from '../../data/messages/ownMessages';
import type { DirectMessage } from '../../data/records';
import { outbox } from './outbox';
import { type Change, newestFirst } from './threadRows';

const PAGE = 100;

interface Heard {
  /** A new message of the partner, on this device for the first time. */
  onArrival: () => void;
  /** One's own, stored just now from here. */
  onStored: (message: DirectMessage) => void;
}

const turned = (rows: DirectMessage[]) => [...rows].reverse();

/** What two people have written to each other and the backend has: read, live, and caught up with after a gap. */
export function useThreadRows(userId: string, partnerId: string, { onArrival, onStored }: Heard) {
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

  /** Lays what changed over what is known; of other messages nothing is heard. */
  const lay = (changes: Change[]) => {
    for (const change of changes) {
      if (change.deleted_at) list.remove(change.id);
      else list.change(change);
    }
  };

  const hear = useEffectEvent((row: Change, isNew: boolean) => {
    if (!isNew) return lay([row]);
    const isTheirs = row.sender_id === partnerId;
    if (!isTheirs && row.recipient_id !== partnerId) return;
    const isKnown = list.rows.some(({ id }) => id === row.id);
    list.add(row as DirectMessage);
    if (isTheirs && !isKnown) onArrival();
  });
  const renew = useEffectEvent(list.reload);
  const take = useEffectEvent((message: DirectMessage) => {
    if (message.recipient_id !== partnerId) return;
    list.add(message);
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

  return {
    /** Oldest first, without a gap. */
    rows: turned(list.rows),
    hasOlder: list.hasMore,
    state: list.state,
    add: list.add,
    lay,
    loadOlder: list.more,
    reload: list.reload,
  };
}
