import { currentUserId } from '../../core/backend/currentUser';
import { storage } from '../../core/store/storage';
import { isOffline } from '../../device/network/connection';
import type { Event } from '../records';
import { OfflineTickets } from './door/offlineTickets';
import { isOver } from './eventHours';

/* The feed's last events, stored on the device for use without a connection. */

/** Removed on sign-out by `clearUserData`. */
const CACHE_KEY = '@zuzez_feed_cache_v2';
/**
 * Copies younger than this are shown at once. Older ones are shown only if no response arrives within
 * `STALE_FALLBACK_MS`.
 */
const FRESH_TTL_MS = 10 * 60_000;
const STALE_FALLBACK_MS = 3000;
/** Limit per day, so that events of the coming days are stored too. */
const MAX_PER_DAY = 20;
const MAX_EVENTS = 80;

/** Includes the time at which the event was requested. */
type CachedEvent = Event & { _readAt?: number };

interface StoredFeed {
  data: CachedEvent[];
  ts: number;
  /** Owner of the list; null for signed-out users. */
  userId?: string | null;
}

export interface CachedFeed {
  events: CachedEvent[];
  /** Time of the copy; missing if it is recent enough to count as current. */
  knownAt?: number;
}

/** Returns the first events of each day. */
function selectForCache(events: CachedEvent[]) {
  const days = new Map<string | null, number>();
  const isWithinDailyLimit = ({ event_date }: Event) => {
    const before = days.get(event_date) ?? 0;
    days.set(event_date, before + 1);
    return before < MAX_PER_DAY;
  };
  return events.filter(isWithinDailyLimit).slice(0, MAX_EVENTS);
}

export async function cacheFeed(events: CachedEvent[], userId: string | null) {
  // Offline, the list only shrinks, so keep its old timestamp.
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
  // Tickets may hold newer data of events that the user attends.
  const tickets = userId ? await OfflineTickets.all(userId) : [];
  const data = feed.data.map((event) => {
    const ticket = tickets.find((savedTicket) => savedTicket.event.id === event.id);
    const { readAt = 0 } = ticket ?? {};
    return readAt > (event._readAt ?? 0) ? { ...event, ...ticket?.event, _readAt: readAt } : event;
  });
  return { ...feed, data };
}

/** Returns the last feed of this user without past events; null if none are left. */
export async function getCachedFeed(userId: string | null): Promise<CachedFeed | null> {
  const feed = await loadStoredFeed(userId);
  if (!feed) return null;
  const events = feed.data.filter((event) => !isOver(event, new Date()));
  if (!events.length) return null;
  if (Date.now() - feed.ts < FRESH_TTL_MS) return { events };
  if (!isOffline()) await new Promise((resolve) => setTimeout(resolve, STALE_FALLBACK_MS));
  return { events, knownAt: feed.ts };
}

/** Returns the event as last read on this device, from the cached feed or an offline ticket. */
export async function getCachedEvent(id: string): Promise<Event | undefined> {
  const userId = await currentUserId();
  const listed = (await loadStoredFeed(userId))?.data.find((event) => event.id === id);
  return listed ?? (userId ? (await OfflineTickets.find(userId, id))?.event : undefined);
}
