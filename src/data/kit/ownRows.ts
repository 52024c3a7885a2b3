import { watchRowChanges } from '../../core/backend/useRowChanges';
import { onReconnect } from '../../device/network/connection';

export interface OwnRowsListener<T> {
  /** Receives a changed row. Large values that didn't change are missing, so merge it into the known row. */
  onRow?: (row: Pick<T, 'id' & keyof T> & Partial<T>, isNew: boolean) => void;
  /** Called when changes may have been missed or other rows have become visible. Refetch the data. */
  onReturn?: () => void;
}

/**
 * Subscribes to a user's own rows in a table. All listeners share one subscription. `columns` are those that
 * can hold the user's ID.
 */
export function createOwnRowsFeed<T extends { id: string }>(table: string, columns: string[]) {
  const listeners = new Set<OwnRowsListener<T>>();
  let open: { userId: string; close: () => void } | null = null;

  const refresh = () => {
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
      reload: refresh,
      resubscribe: true,
      isStrict: true,
    });
    // The subscription itself can take many seconds to reconnect.
    const endConnection = onReconnect(refresh);
    return () => {
      endFeed();
      endConnection();
    };
  };

  return {
    /**
     * Makes all listeners refetch. Needed when other rows become visible without a change, for example after
     * a block.
     */
    refresh,
    /**
     * Adds a listener and returns an unsubscribe function. All listeners must belong to the signed-in user.
     */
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
