import { forgetWithPerson } from '../../core/store/personal';
import { storage } from '../../core/store/storage';
import type { Event } from '../../data/records';

const KEY = '@zuzez_feed_cache_v2';
const FRESH_MS = 10 * 60_000;
const KEPT = 20;

forgetWithPerson(() => void storage.remove(KEY));

interface Stored {
  data: Event[];
  ts: number;
  /** Whose list it is; null for a guest's. */
  userId?: string | null;
}

/** The list as the feed last showed it to this person, for the next start; null when it is older than ten minutes. */
export async function readFeedCache(userId: string | null): Promise<Event[] | null> {
  const stored = await storage.getJson<Stored>(KEY);
  const isOwn = (stored?.userId ?? null) === userId;
  if (!stored || !isOwn || !Array.isArray(stored.data) || !stored.data.length) return null;
  return Date.now() - stored.ts < FRESH_MS ? stored.data : null;
}

export const writeFeedCache = (events: Event[], userId: string | null) =>
  storage.setJson(KEY, { data: events.slice(0, KEPT), ts: Date.now(), userId } satisfies Stored);
