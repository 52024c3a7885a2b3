import type { RealtimePostgresChangesPayload } from '@supabase/supabase-js';
import { useEffect, useRef } from 'react';
import { isBackendEnabled, realtimeServices } from './backendClient';

export type RowChange = RealtimePostgresChangesPayload<Record<string, any>>;

export interface RowSubscription {
  table: string;
  /** Limits the rows: "event_id=eq.<id>". */
  filter?: string;
  event?: 'INSERT' | 'UPDATE' | 'DELETE' | '*';
  /**
   * Handles the changed row; without it, `reload` is called. Deleted rows contain only their key, updated
   * rows lack unchanged long values, so merge them into the known row.
   */
  onRow?: (change: RowChange) => void;
}

interface Options {
  /** Reads the displayed data again. Changes within 300 ms cause one call. */
  reload?: () => void;
  /** Subscribes again 3 seconds after the connection failed, then reloads. */
  resubscribe?: boolean;
  /**
   * Reloads even after a short gap between reading the data and joining the channel. For data that users wait
   * for.
   */
  isStrict?: boolean;
}

const RELOAD_DEBOUNCE_MS = 300;
const RESUBSCRIBE_MS = 3000;
/** If joining takes longer than this, changes since the last read may be missing, so reload. */
const MAX_GAP_MS = 3000;
const STRICT_MAX_GAP_MS = 300;
let channelCount = 0;

/** Subscribes to changes of several tables on one channel. Returns an unsubscribe function. */
export function watchRowChanges(
  topic: string,
  subscriptions: RowSubscription[],
  { reload, resubscribe, isStrict }: Options = {},
) {
  let reloadTimer: ReturnType<typeof setTimeout> | undefined;
  let retryTimer: ReturnType<typeof setTimeout> | undefined;
  let hasEnded = false;
  let close = () => {};

  const scheduleReload = () => {
    if (!reload || reloadTimer) return;
    reloadTimer = setTimeout(() => {
      reloadTimer = undefined;
      reload();
    }, RELOAD_DEBOUNCE_MS);
  };

  const reopen = () => {
    close();
    retryTimer ??= setTimeout(() => {
      retryTimer = undefined;
      void open(true);
    }, RESUBSCRIBE_MS);
  };

  const open = async (isReconnect: boolean) => {
    let readAt = isReconnect ? 0 : Date.now();
    const reloadAfterGap = (maxGapMs: number) => {
      if (Date.now() - readAt <= maxGapMs) return;
      readAt = Date.now();
      scheduleReload();
    };
    const services = await realtimeServices().catch(() => null);
    if (hasEnded) return;
    if (!services) return reopen();
    // Channels with the same name replace each other, and a screen may be open twice.
    const channel = services.channel(`${topic}:${Date.now().toString(36)}${channelCount++}`);
    for (const { table, filter, event = '*', onRow } of subscriptions) {
      channel.on(
        'postgres_changes' as any,
        { event, schema: 'public', table, filter },
        (change: RowChange) => (onRow ? onRow(change) : scheduleReload()),
      );
    }
    close = () => {
      close = () => {};
      void services.removeChannel(channel);
    };
    // Supabase sends row changes only seconds after the channel has joined, and announces it with this event.
    channel.on('system', {}, ({ extension, status }) => {
      if (extension === 'postgres_changes' && status === 'ok')
        reloadAfterGap(isStrict ? STRICT_MAX_GAP_MS : MAX_GAP_MS);
    });
    channel.subscribe((status) => {
      if (status === 'SUBSCRIBED') reloadAfterGap(MAX_GAP_MS);
      if (resubscribe && (status === 'CHANNEL_ERROR' || status === 'TIMED_OUT')) reopen();
    });
  };

  if (isBackendEnabled) void open(false);
  return () => {
    hasEnded = true;
    clearTimeout(reloadTimer);
    clearTimeout(retryTimer);
    close();
  };
}

/** Subscribes to row changes while the component is mounted. Does nothing without a topic. */
export function useRowChanges(
  topic: string | null | undefined,
  subscriptions: RowSubscription[],
  options: Options = {},
) {
  const latest = useRef({ subscriptions, options });
  useEffect(() => {
    latest.current = { subscriptions, options };
  });
  const shape = JSON.stringify(subscriptions.map(({ table, filter, event }) => [table, filter, event]));
  useEffect(() => {
    if (!topic) return;
    const stableSubscriptions = latest.current.subscriptions.map((subscription, index) => ({
      ...subscription,
      onRow:
        subscription.onRow && ((change: RowChange) => latest.current.subscriptions[index]?.onRow?.(change)),
    }));
    return watchRowChanges(topic, stableSubscriptions, {
      reload: () => latest.current.options.reload?.(),
      resubscribe: options.resubscribe,
      isStrict: options.isStrict,
    });
  }, [topic, shape, options.resubscribe, options.isStrict]);
}
