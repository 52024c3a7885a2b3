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
  /** Refetches the data, after missed broadcasts or if the change is different for each user. */
  read: () => void;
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
/**
 * Maximum delay of a broadcast after the change. Listeners that subscribed within this time before the join
 * have missed nothing.
 */
const MAX_BROADCAST_DELAY_MS = 2000;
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
    reader.read();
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
      for (const [reader, { since }] of subscription.readers)
        if (Date.now() - since > MAX_BROADCAST_DELAY_MS) scheduleRefetch(subscription, reader);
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
