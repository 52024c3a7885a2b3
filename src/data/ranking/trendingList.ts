import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { utcDay } from '../../core/time/time';
import { selectEvents } from '../events/feeds/eventQuery';
import { normalizeEvents } from '../events/normalizeEvent';
import { queryKey } from '../kit/cacheKeys';
import { cachedRead, QueryCache } from '../kit/queryCache';
import type { MediaFile } from '../records';

const CACHE_TTL_MS = 2 * 60_000;
export const TRENDING_COLUMNS =
  'id, title, media, poster_mode, vibe_count, going, event_date, event_time, venue_name, category, categories, created_at';

export interface TrendingItem {
  event_id: string;
  title: string;
  description: string | null;
  /** URL of the event's first picture. */
  image: string | null;
  rsvp_count: number;
  vibe_count: number;
  heat: number;
  /** Starts at 1. */
  rank: number;
  author_id?: string;
  going?: number;
  category?: string | null;
  event_date?: string | null;
  event_time?: string | null;
  end_date?: string | null;
  end_time?: string | null;
  venue_name?: string | null;
  address?: string | null;
  city?: string | null;
  media?: MediaFile[] | null;
}

async function readTrending(limit: number): Promise<TrendingItem[] | undefined> {
  const spots = await callRead('TrendingManager.fetch', () =>
    backendClient.rpc('find_popular_spots', { limit_count: limit }),
  );
  if (spots?.length) return spots as TrendingItem[];
  const rows = await callRead('TrendingManager.fetch:events', () =>
    selectEvents(`${TRENDING_COLUMNS}, description`)
      .gte('event_date', utcDay())
      .order('vibe_count', { ascending: false })
      .limit(4 * limit),
  );
  if (!rows?.length) return rows && [];
  const code = await import('./toTrending').catch(() => null);
  return code?.toTrendingItems(normalizeEvents(rows), limit);
}

/** Returns the trending events for the top of the feed; undefined if the request fails. */
export const fetchTrending = (limit = 8): Promise<TrendingItem[] | undefined> =>
  cachedRead(queryKey('trending', limit), () => readTrending(limit), CACHE_TTL_MS);

/** Returns the cached trending list; empty if there is none. */
export const getCachedTrending = (limit: number) =>
  QueryCache.get<TrendingItem[]>(queryKey('trending', limit)) ?? [];
