import { currentUserId } from '../../core/backend/currentUser';
import { storage } from '../../core/store/storage';
import { isOffline } from '../../device/network/connection';
import type { Event } from '../records';
import { KeptTickets } from './door/keptTickets';
import { isOver } from './eventHours';

/* What somebody can still look up on the way there, when nothing can be read. */

/** It goes when somebody signs out (`forgetUser`). */
const KEY = '@zuzez_feed_cache_v2';
/** A younger list stands in for the one that is on its way; an older one only when none comes. */
const FRESH_MS = 10 * 60_000;
const PATIENCE_MS = 3000;
/** Tomorrow, today's are over. */
const OF_A_DAY = 20;
const KEPT = 80;

/** With the time at which what it says was asked for. */
type KnownEvent = Event & { _readAt?: number };

interface Stored {
  data: KnownEvent[];
  ts: number;
  /** Whose list it is; null for a guest's. */
  userId?: string | null;
}

export interface LastVisit {
  events: KnownEvent[];
  /** When it was read; missing while it is as good as new. */
  knownAt?: number;
}

/** The first of each day. */
function forLater(events: KnownEvent[]) {
  const days = new Map<string | null, number>();
  const isWanted = ({ event_date }: Event) => {
    const before = days.get(event_date) ?? 0;
    days.set(event_date, before + 1);
    return before < OF_A_DAY;
  };
  return events.filter(isWanted).slice(0, KEPT);
}

export async function keepList(events: KnownEvent[], userId: string | null) {
  // Without a connection it only got shorter: it is as old as it was.
  const before = isOffline() ? await readList(userId) : null;
  return storage.setJson(KEY, {
    data: forLater(events),
    ts: before?.ts ?? Date.now(),
    userId,
  } satisfies Stored);
}

async function readList(userId: string | null): Promise<Stored | null> {
  const stored = await storage.getJson<Stored>(KEY);
  if (!stored || (stored.userId ?? null) !== userId || !Array.isArray(stored.data)) return null;
  // Where one is going has perhaps been read since.
  const tickets = userId ? await KeptTickets.all(userId) : [];
  const data = stored.data.map((event) => {
    const ticket = tickets.find((one) => one.event.id === event.id);
    const { readAt = 0 } = ticket ?? {};
    return readAt > (event._readAt ?? 0) ? { ...event, ...ticket?.event, _readAt: readAt } : event;
  });
  return { ...stored, data };
}

/** The list as the feed last showed it to this person, without what is over since; null when nothing of it is left. */
export async function lastVisit(userId: string | null): Promise<LastVisit | null> {
  const stored = await readList(userId);
  if (!stored) return null;
  const events = stored.data.filter((event) => !isOver(event, new Date()));
  if (!events.length) return null;
  if (Date.now() - stored.ts < FRESH_MS) return { events };
  if (!isOffline()) await new Promise((resolve) => setTimeout(resolve, PATIENCE_MS));
  return { events, knownAt: stored.ts };
}

/** An event as this device last read it: out of that list, or of a ticket for it. */
export async function keptEvent(id: string): Promise<Event | undefined> {
  const userId = await currentUserId();
  const listed = (await readList(userId))?.data.find((event) => event.id === id);
  return listed ?? (userId ? (await KeptTickets.find(userId, id))?.event : undefined);
}
