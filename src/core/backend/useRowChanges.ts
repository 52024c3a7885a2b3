import type { RealtimePostgresChangesPayload } from '@supabase/supabase-js';
import { useEffect, useRef } from 'react';
import { isBackendEnabled, realtimeServices } from './backendClient';

export type RowChange = RealtimePostgresChangesPayload<Record<string, any>>;

export interface RowSubscription {
  table: string;
  /** "event_id=eq.<id>" */
  filter?: string;
  event?: 'INSERT' | 'UPDATE' | 'DELETE' | '*';
  /**
   * Takes the row itself; without it the change asks for a reload. A deleted row holds its key alone, a changed one
   * lacks long values that stayed as they were: lay it over what is known.
   */
  onRow?: (change: RowChange) => void;
}

interface Options {
  /** Loads anew what is shown; changes within 300 ms of each other cause one load. */
  reload?: () => void;
  /** Subscribes again, and reloads, 3 seconds after the feed broke off. */
  resubscribe?: boolean;
  /** For what people wait for: reloads also when joining took a moment only, since the list was read before. */
  isStrict?: boolean;
}

const RELOAD_DEBOUNCE_MS = 300;
const RESUBSCRIBE_MS = 3000;
/** Whoever listens only so long after the list was read may have missed something, and surely reads it anew. */
const MAX_GAP_MS = 3000;
const STRICT_MAX_GAP_MS = 300;
let channelCount = 0;

/** Listens on one channel to changes of several tables; the hook below does it for components. */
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
    // Two channels of one name would replace each other, and a screen may be open twice.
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
    // The hosted platform listens to rows seconds after the channel was joined, and says when.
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

/** Live rows for a component: opened with it, closed with it. Without a topic it listens to nothing. */
export function useRowChanges(
  topic: string | null | undefined,
  subscriptions: RowSubscription[],
  options: Options = {},
) {
  const latest = useRef({ feeds: subscriptions, options });
  useEffect(() => {
    latest.current = { feeds: subscriptions, options };
  });
  const shape = JSON.stringify(subscriptions.map(({ table, filter, event }) => [table, filter, event]));
  useEffect(() => {
    if (!topic) return;
    const stableSubscriptions = latest.current.feeds.map((feed, index) => ({
      ...feed,
      onRow: feed.onRow && ((change: RowChange) => latest.current.feeds[index]?.onRow?.(change)),
    }));
    return watchRowChanges(topic, stableSubscriptions, {
      reload: () => latest.current.options.reload?.(),
      resubscribe: options.resubscribe,
      isStrict: options.isStrict,
    });
  }, [topic, shape, options.resubscribe, options.isStrict]);
}
