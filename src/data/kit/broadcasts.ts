import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { onResume } from '../../device/onResume';
import { openPrivateChannel } from './privateChannel';

/** A change broadcast by the database: the new value, or nothing if each client must refetch. */
interface Broadcast {
  /** Consecutive number per type, which reveals missed broadcasts. */
  number: number;
  news: unknown;
}

export interface BroadcastListener {
  kind: string;
  /**
   * Refetches the data, after missed broadcasts or if the change is different for each user. Omit it if missed
   * broadcasts don't matter.
   */
  read?: () => void;
  /**
   * Applies the broadcast without a request. Returns false if a refetch is needed. `isNext` is true if no
   * broadcast was missed before this one.
   */
  applyUpdate?: (payload: any, isNext: boolean) => boolean;
  /** Returns the period over which refetches are spread. Short by default. */
  getRefetchDelay?: () => number;
}

/** Counts that are broadcast within this time after a tap was stored may not include the tap yet. */
export const BROADCAST_DELAY_MS = 300;
/** Prevents all clients of a large event from refetching at the same moment. */
const REFETCH_SPREAD_MS = 500;
/** Covers the time that the request for missed broadcasts may take longer than the listener's first read. */
const REQUEST_DELAY_MS = 1000;
/** The backend lists the broadcasts of one minute. */
const MAX_GAP_MS = 59_000;
/** Type that stands for all others, sent when the user's access has changed. */
const ALL_TYPES = 'all';

interface Line {
  readers: Map<BroadcastListener, { since: number; timer?: ReturnType<typeof setTimeout> }>;
  /** Last number by type. */
  numbers: Map<string, number>;
  close: () => void;
}
const lines = new Map<string, Line>();

function scheduleRefetch({ readers }: Line, reader: BroadcastListener, delay = 0) {
  const entry = readers.get(reader);
  if (!entry || entry.timer) return;
  entry.timer = setTimeout(() => {
    entry.timer = undefined;
    reader.read?.();
  }, Math.random() * Math.max(REFETCH_SPREAD_MS, delay));
}

function handleBroadcast(subscription: Line, kind: string, { number, news }: Broadcast) {
  const last = subscription.numbers.get(kind);
  subscription.numbers.set(kind, number);
  const isNext = last === undefined || number === last + 1;
  for (const reader of [...subscription.readers.keys()]) {
    if (reader.kind !== kind) continue;
    if (!news || !reader.applyUpdate?.(news, isNext))
      scheduleRefetch(subscription, reader, reader.getRefetchDelay?.());
  }
}

/**
 * Refetches what has changed between the listeners' first reads and the join: its broadcasts were missed. The
 * numbers don't reveal that, because the first received one may be any.
 */
async function refetchMissed(topic: string, subscription: Line) {
  const earlyReaders = [...subscription.readers].filter(([{ read }]) => read);
  if (!earlyReaders.length) return;
  const gap = Date.now() - Math.min(...earlyReaders.map(([, { since }]) => since));
  const missed =
    gap < MAX_GAP_MS
      ? await callRead('refetchMissed', () =>
          backendClient.rpc('recent_broadcasts', {
            p_topic: topic,
            p_milliseconds: gap + REQUEST_DELAY_MS,
          }),
        )
      : undefined;
  for (const [reader] of earlyReaders)
    if (!missed || missed.includes(reader.kind) || missed.includes(ALL_TYPES))
      scheduleRefetch(subscription, reader, reader.getRefetchDelay?.());
}

function openSubscription(topic: string): Line {
  const subscription: Line = { readers: new Map(), numbers: new Map(), close: () => {} };
  let hasJoined = false;
  const refetchAll = () => {
    subscription.numbers.clear();
    for (const reader of subscription.readers.keys())
      scheduleRefetch(subscription, reader, reader.getRefetchDelay?.());
  };
  const { close } = openPrivateChannel(topic, {
    listen: (channel) =>
      channel.on('broadcast', { event: 'news' }, ({ payload }) => {
        if (ALL_TYPES in payload) return refetchAll();
        for (const [kind, broadcast] of Object.entries(payload as Record<string, Broadcast>))
          handleBroadcast(subscription, kind, broadcast);
      }),
    onJoin() {
      // Changes may have been missed while the connection was lost.
      if (hasJoined) return refetchAll();
      hasJoined = true;
      void refetchMissed(topic, subscription);
    },
  });
  const endResumeWatch = onResume(refetchAll);
  subscription.close = () => {
    endResumeWatch();
    close();
  };
  return subscription;
}

/**
 * Makes all listeners of this type refetch. Needed for the user's own changes, because broadcasts don't say
 * who made a change.
 */
export function refetchListeners(topic: string, kind: string) {
  const subscription = lines.get(topic);
  for (const reader of subscription?.readers.keys() ?? [])
    if (subscription && reader.kind === kind) scheduleRefetch(subscription, reader);
}

/**
 * Subscribes to a topic's broadcasts. All listeners share one channel, which closes with the last of them.
 */
export function watchBroadcasts(topic: string, reader: BroadcastListener) {
  const subscription = lines.get(topic) ?? openSubscription(topic);
  lines.set(topic, subscription);
  subscription.readers.set(reader, { since: Date.now() });
  return () => {
    clearTimeout(subscription.readers.get(reader)?.timer);
    subscription.readers.delete(reader);
    if (subscription.readers.size) return;
    subscription.close();
    if (lines.get(topic) === subscription) lines.delete(topic);
  };
}
