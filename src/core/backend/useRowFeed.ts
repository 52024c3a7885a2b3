import type { RealtimePostgresChangesPayload } from '@supabase/supabase-js';
import { useEffect, useRef } from 'react';
import { isBackendEnabled, liveServices } from './backendClient';

export type RowChange = RealtimePostgresChangesPayload<Record<string, any>>;

export interface RowFeed {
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
  missesNothing?: boolean;
}

const JOIN_MS = 300;
const RESUBSCRIBE_MS = 3000;
/** Whoever listens only so long after the list was read may have missed something, and surely reads it anew. */
const LATE_MS = 3000;
const MOMENT_MS = 300;
let opened = 0;

/** Listens on one channel to changes of several tables; the hook below does it for components. */
export function openRowFeed(
  topic: string,
  feeds: RowFeed[],
  { reload, resubscribe, missesNothing }: Options = {},
) {
  let joined: ReturnType<typeof setTimeout> | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let hasEnded = false;
  let close = () => {};

  const askReload = () => {
    if (!reload || joined) return;
    joined = setTimeout(() => {
      joined = undefined;
      reload();
    }, JOIN_MS);
  };

  const reopen = () => {
    close();
    retry ??= setTimeout(() => {
      retry = undefined;
      void open(true);
    }, RESUBSCRIBE_MS);
  };

  const open = async (again: boolean) => {
    let readAt = again ? 0 : Date.now();
    const readMissed = (late: number) => {
      if (Date.now() - readAt <= late) return;
      readAt = Date.now();
      askReload();
    };
    const services = await liveServices().catch(() => null);
    if (hasEnded) return;
    if (!services) return reopen();
    // Two channels of one name would replace each other, and a screen may be open twice.
    const channel = services.channel(`${topic}:${Date.now().toString(36)}${opened++}`);
    for (const { table, filter, event = '*', onRow } of feeds) {
      channel.on(
        'postgres_changes' as any,
        { event, schema: 'public', table, filter },
        (change: RowChange) => (onRow ? onRow(change) : askReload()),
      );
    }
    close = () => {
      close = () => {};
      void services.removeChannel(channel);
    };
    // The hosted platform listens to rows seconds after the channel was joined, and says when.
    channel.on('system', {}, ({ extension, status }) => {
      if (extension === 'postgres_changes' && status === 'ok')
        readMissed(missesNothing ? MOMENT_MS : LATE_MS);
    });
    channel.subscribe((status) => {
      if (status === 'SUBSCRIBED') readMissed(LATE_MS);
      if (resubscribe && (status === 'CHANNEL_ERROR' || status === 'TIMED_OUT')) reopen();
    });
  };

  if (isBackendEnabled) void open(false);
  return () => {
    hasEnded = true;
    clearTimeout(joined);
    clearTimeout(retry);
    close();
  };
}

/** Live rows for a component: opened with it, closed with it. Without a topic it listens to nothing. */
export function useRowFeed(topic: string | null | undefined, feeds: RowFeed[], options: Options = {}) {
  const latest = useRef({ feeds, options });
  useEffect(() => {
    latest.current = { feeds, options };
  });
  const shape = JSON.stringify(feeds.map(({ table, filter, event }) => [table, filter, event]));
  useEffect(() => {
    if (!topic) return;
    const listened = latest.current.feeds.map((feed, index) => ({
      ...feed,
      onRow: feed.onRow && ((change: RowChange) => latest.current.feeds[index]?.onRow?.(change)),
    }));
    return openRowFeed(topic, listened, {
      reload: () => latest.current.options.reload?.(),
      resubscribe: options.resubscribe,
      missesNothing: options.missesNothing,
    });
  }, [topic, shape, options.resubscribe, options.missesNothing]);
}
