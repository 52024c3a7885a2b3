import { currentUserId } from '../../core/backend/currentUser';
import { storage } from '../../core/store/storage';
import { isOffline } from '../../device/network/connection';
import type { Event } from '../records';
import { OfflineTickets } from './door/offlineTickets';
import { isOver } from './eventHours';

/* What somebody can still look up on the way there, when nothing can be read. */

/** It goes when somebody signs out (`forgetUser`). */
const CACHE_KEY = '@zuzez_feed_cache_v2';
/** A younger list stands in for the one that is on its way; an older one only when none comes. */
const FRESH_TTL_MS = 10 * 60_000;
const STALE_FALLBACK_MS = 3000;
/** Tomorrow, today's are over. */
const MAX_PER_DAY = 20;
const MAX_EVENTS = 80;

/** With the time at which what it says was asked for. */
type CachedEvent = Event & { _readAt?: number };

interface StoredFeed {
  data: CachedEvent[];
  ts: number;
  /** Whose list it is; null for a guest's. */
  userId?: string | null;
}

export interface CachedFeed {
  events: CachedEvent[];
  /** When it was read; missing while it is as good as new. */
  knownAt?: number;
}

/** The first of each day. */
function selectForCache(events: CachedEvent[]) {
  const days = new Map<string | null, number>();
  const isWanted = ({ event_date }: Event) => {
    const before = days.get(event_date) ?? 0;
    days.set(event_date, before + 1);
    return before < MAX_PER_DAY;
  };
  return events.filter(isWanted).slice(0, MAX_EVENTS);
}

export async function cacheFeed(events: CachedEvent[], userId: string | null) {
  // Without a connection it only got shorter: it is as old as it was.
  const before = isOffline() ? await loadStoredFeed(userId) : null;
  return storage.setJson(CACHE_KEY, {
    data: selectForCache(events),
    ts: before?.ts ?? Date.now(),
    userId,
  } satisfies StoredFeed);
}

async function loadStoredFeed(userId: string | null): Promise<StoredFeed | null> {
  const feed = await storage.getJson<StoredFeed>(CACHE_KEY);
  if (!feed || (feed.userId ?? null) !== userId || !Array.isArray(feed.data)) return null;
  // Where one is going has perhaps been read since.
  const tickets = userId ? await OfflineTickets.all(userId) : [];
  const data = feed.data.map((event) => {
    const ticket = tickets.find((savedTicket) => savedTicket.event.id === event.id);
    const { readAt = 0 } = ticket ?? {};
    return readAt > (event._readAt ?? 0) ? { ...event, ...ticket?.event, _readAt: readAt } : event;
  });
  return { ...feed, data };
}

/** The list as the feed last showed it to this person, without what is over since; null when nothing of it is left. */
export async function getCachedFeed(userId: string | null): Promise<CachedFeed | null> {
  const feed = await loadStoredFeed(userId);
  if (!feed) return null;
  const events = feed.data.filter((event) => !isOver(event, new Date()));
  if (!events.length) return null;
  if (Date.now() - feed.ts < FRESH_TTL_MS) return { events };
  if (!isOffline()) await new Promise((resolve) => setTimeout(resolve, STALE_FALLBACK_MS));
  return { events, knownAt: feed.ts };
}

/** An event as this device last read it: out of that list, or of a ticket for it. */
export async function getCachedEvent(id: string): Promise<Event | undefined> {
  const userId = await currentUserId();
  const listed = (await loadStoredFeed(userId))?.data.find((event) => event.id === id);
  return listed ?? (userId ? (await OfflineTickets.find(userId, id))?.event : undefined);
}
