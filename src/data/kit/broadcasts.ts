import { onResume } from '../../device/onResume';
import { openPrivateChannel } from './privateChannel';

/** What the database tells the open pages: what it is now, or nothing where each page reads for itself. */
interface Broadcast {
  /** Runs on by one with each piece of news of a kind. */
  number: number;
  news: unknown;
}

export interface BroadcastListener {
  kind: string;
  /** Reads anew: what each page sees for itself, and what has gone by. */
  read: () => void;
  /** Takes over what was told, without a request; false where only reading helps. `isNext`: nothing went by before it. */
  take?: (news: any, isNext: boolean) => boolean;
  /** Within how long it reads what it was told of; at once, if nothing is said. */
  patience?: () => number;
}

/** What is told may have been counted that long before it arrives. */
export const BROADCAST_DELAY_MS = 300;
/** A full house doesn't ask in the same moment. */
const REFETCH_SPREAD_MS = 500;
/** News come some time after the change: whoever listens by then has missed none since they read. */
const MAX_BROADCAST_DELAY_MS = 2000;
/** The kind that stands for all others: what was out of sight is back. */
const ALL_TYPES = 'all';

interface Line {
  readers: Map<BroadcastListener, { since: number; timer?: ReturnType<typeof setTimeout> }>;
  /** Of each kind, the last one. */
  numbers: Map<string, number>;
  close: () => void;
}
const lines = new Map<string, Line>();

function scheduleRefetch({ readers }: Line, reader: BroadcastListener, patience = 0) {
  const entry = readers.get(reader);
  if (!entry || entry.timer) return;
  entry.timer = setTimeout(() => {
    entry.timer = undefined;
    reader.read();
  }, Math.random() * Math.max(REFETCH_SPREAD_MS, patience));
}

function handleBroadcast(subscription: Line, kind: string, { number, news }: Broadcast) {
  const last = subscription.numbers.get(kind);
  subscription.numbers.set(kind, number);
  const isNext = last === undefined || number === last + 1;
  for (const reader of [...subscription.readers.keys()]) {
    if (reader.kind !== kind) continue;
    if (!news || !reader.take?.(news, isNext)) scheduleRefetch(subscription, reader, reader.patience?.());
  }
}

function openSubscription(topic: string): Line {
  const subscription: Line = { readers: new Map(), numbers: new Map(), close: () => {} };
  let hasJoined = false;
  const refetchAll = () => {
    subscription.numbers.clear();
    for (const reader of subscription.readers.keys())
      scheduleRefetch(subscription, reader, reader.patience?.());
  };
  const { close } = openPrivateChannel(topic, {
    listen: (channel) =>
      channel.on('broadcast', { event: 'news' }, ({ payload }) => {
        if (ALL_TYPES in payload) return refetchAll();
        for (const [kind, broadcast] of Object.entries(payload as Record<string, Broadcast>))
          handleBroadcast(subscription, kind, broadcast);
      }),
    onJoin() {
      // After a lost connection anything may have changed.
      if (hasJoined) return refetchAll();
      hasJoined = true;
      for (const [reader, { since }] of subscription.readers)
        if (Date.now() - since > MAX_BROADCAST_DELAY_MS) scheduleRefetch(subscription, reader);
    },
  });
  const endSleep = onResume(refetchAll);
  subscription.close = () => {
    endSleep();
    close();
  };
  return subscription;
}

/** Has everybody who shows something of this kind read it anew: the news of it don't say whose doing it was. */
export function refetchListeners(topic: string, kind: string) {
  const subscription = lines.get(topic);
  for (const reader of subscription?.readers.keys() ?? [])
    if (subscription && reader.kind === kind) scheduleRefetch(subscription, reader);
}

/** One line for all who show something of the topic; it closes with the last of them. */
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
