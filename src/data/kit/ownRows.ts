import { watchRowChanges } from '../../core/backend/useRowChanges';
import { onReconnect } from '../../device/network/connection';

export interface OwnRowsListener<T> {
  /** A changed row lacks long values that stayed as they were: lay it over what is known. */
  onRow?: (row: Pick<T, 'id' & keyof T> & Partial<T>, isNew: boolean) => void;
  /** Whatever is shown may have changed: the connection was away, or other rows count now. */
  onReturn?: () => void;
}

/**
 * A person's own rows of a table, live: one feed for all who listen, open while somebody does. The columns are
 * those in which the person may stand.
 */
export function createOwnRowsFeed<T extends { id: string }>(table: string, columns: string[]) {
  const listeners = new Set<OwnRowsListener<T>>();
  let open: { userId: string; close: () => void } | null = null;

  const renew = () => {
    for (const { onReturn } of [...listeners]) onReturn?.();
  };
  const listen = (userId: string) => {
    const feeds = columns.flatMap((column) =>
      (['INSERT', 'UPDATE'] as const).map((event) => ({
        table,
        event,
        filter: `${column}=eq.${userId}`,
        onRow: (change: { new: object }) => {
          for (const { onRow } of [...listeners]) onRow?.(change.new as T, event === 'INSERT');
        },
      })),
    );
    const endFeed = watchRowChanges(`own_${table}_${userId}`, feeds, {
      reload: renew,
      resubscribe: true,
      isStrict: true,
    });
    // The feed itself can take many seconds to come back.
    const endConnection = onReconnect(renew);
    return () => {
      endFeed();
      endConnection();
    };
  };

  return {
    /** To be called when the rows stay and yet others of them are to be seen, as after a block. */
    renew,
    /** Answers how to stop. Everybody listens for the one person who is signed in. */
    watch(userId: string, listener: OwnRowsListener<T>) {
      if (open?.userId !== userId) {
        open?.close();
        open = { userId, close: listen(userId) };
      }
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
        if (listeners.size) return;
        open?.close();
        open = null;
      };
    },
  };
}
