import { backendClient } from '../core/backendClient';
import { callRead } from '../core/calls';
import { addDays, DAY, localDay, utcDay } from '../core/time';
import { answerAs, cachedAnswer } from './answers';
import { selectEvents } from './eventQuery';
import { heatScore, sortByScore } from './eventScore';
import { normalizeEvents } from './normalizeEvent';
import { dedupe, QueryCache } from './queryCache';
import type { Event, MediaItem } from './records';

const MINUTE = 60_000;
const CARD_COLUMNS =
  'id, title, media, poster_mode, vibe_count, going, event_date, event_time, venue_name, category, created_at';
const AUTHOR = 'username, avatar_url';

export interface TrendingItem {
  event_id: string;
  title: string;
  description: string | null;
  /** The address of its first picture. */
  image: string | null;
  rsvp_count: number;
  vibe_count: number;
  heat: number;
  /** From 1. */
  rank: number;
  going?: number;
  category?: string | null;
  event_date?: string | null;
  event_time?: string | null;
  venue_name?: string | null;
  address?: string | null;
  city?: string | null;
  media?: MediaItem[] | null;
}

export type RisingEvent = Event & {
  /** Engagement of the last days over that of the days before; 1 = no change. */
  _momentum: number;
  _risingPct: number;
};

const hottest = (events: Event[], limit: number) =>
  sortByScore(events, (event) => heatScore(event)).slice(0, limit);

/** The trending list, should the backend have none of its own. */
export const toTrending = (events: Event[], limit: number): TrendingItem[] =>
  hottest(events, limit).map((event, index) => ({
    event_id: event.id,
    title: event.title,
    description: event.description || event.title,
    image: event.media?.[0]?.url ?? null,
    rsvp_count: event.going || 0,
    vibe_count: event.vibe_count || 0,
    heat: Math.round(heatScore(event)),
    rank: index + 1,
  }));

async function loadTrending(limit: number, key: string): Promise<TrendingItem[]> {
  const spots = await callRead('TrendingManager.fetch', () =>
    backendClient.rpc('find_popular_spots', { limit_count: limit }),
  );
  let items = (spots ?? []) as TrendingItem[];
  if (!items.length) {
    const rows = await callRead('TrendingManager.fetch:events', () =>
      selectEvents(`${CARD_COLUMNS}, description`)
        .gte('event_date', utcDay())
        .order('vibe_count', { ascending: false })
        .limit(4 * limit),
    );
    items = toTrending(normalizeEvents(rows), limit);
  }
  if (items.length) QueryCache.set(key, items, 2 * MINUTE);
  return items;
}

/** The coming Sunday; on a Sunday the next one. */
export const endOfWeek = (now = new Date()) => addDays(localDay(now), 7 - now.getDay());

export const TrendingManager = {
  async fetch(limit = 8): Promise<TrendingItem[]> {
    const key = `trending:${limit}`;
    return QueryCache.get(key) ?? dedupe(key, () => loadTrending(limit, key));
  },

  async fetchHotIds(): Promise<Set<string>> {
    const key = 'hot_event_ids';
    const fresh = QueryCache.get<Set<string>>(key);
    if (fresh) return fresh;
    const rows = await callRead('TrendingManager.fetchHotIds', () => backendClient.rpc('get_hot_event_ids'));
    const ids = new Set(rows?.map(({ event_id }) => event_id));
    if (rows) QueryCache.set(key, ids, 2 * MINUTE);
    return ids;
  },

  /** Events that gain people faster than in the days before. */
  async fetchRising(limit = 12): Promise<RisingEvent[]> {
    const key = `rising:${limit}`;
    const fresh = QueryCache.get<RisingEvent[]>(key);
    if (fresh) return fresh;
    const rows = await callRead('TrendingManager.fetchRising', () =>
      backendClient.rpc('get_rising_events', { p_limit: limit }),
    );
    if (!rows) return [];
    const momentum = new Map(
      rows.filter(({ event_id }) => event_id).map((row) => [row.event_id, row.momentum]),
    );
    const events = momentum.size
      ? await callRead('TrendingManager.fetchRising:events', () =>
          selectEvents('*', { author: AUTHOR }).in('id', [...momentum.keys()]),
        )
      : [];
    if (!events) return [];
    const rising = normalizeEvents(events).map((event) => {
      const _momentum = Number(momentum.get(event.id)) || 0;
      return { ...event, _momentum, _risingPct: Math.round((_momentum - 1) * 100) };
    });
    const ordered = sortByScore(rising, ({ _momentum }) => _momentum);
    QueryCache.set(key, ordered, 2 * MINUTE);
    return ordered;
  },

  async fetchHappeningNow(): Promise<Event[]> {
    const key = 'happening_now';
    const fresh = QueryCache.get<Event[]>(key);
    if (fresh) return fresh;
    const read = (columns: string, author?: string) => () =>
      answerAs(
        selectEvents(columns, { author })
          .gte('event_date', utcDay())
          .lte('event_date', utcDay(Date.now() + DAY))
          .order('vibe_count', { ascending: false })
          .limit(20),
        (rows) => {
          const events = hottest(normalizeEvents(rows), 8);
          if (author) QueryCache.set(key, events, MINUTE);
          return events;
        },
      );
    const events = await callRead('TrendingManager.fetchHappeningNow', [
      read('*', AUTHOR),
      read(CARD_COLUMNS),
      cachedAnswer<Event[]>(key),
    ]);
    return events ?? [];
  },

  async fetchThisWeek(): Promise<Event[]> {
    const key = 'this_week';
    const fresh = QueryCache.get<Event[]>(key);
    if (fresh) return fresh;
    const rows = await callRead('TrendingManager.fetchThisWeek', () =>
      selectEvents(CARD_COLUMNS, { author: AUTHOR })
        .gte('event_date', utcDay())
        .lte('event_date', endOfWeek())
        .order('vibe_count', { ascending: false })
        .limit(20),
    );
    const events = normalizeEvents(rows);
    if (rows) QueryCache.set(key, events);
    return events;
  },

  /** How many coming events each category has. */
  async fetchCategoryCounts(): Promise<Record<string, number>> {
    const key = 'category_counts';
    const fresh = QueryCache.get<Record<string, number>>(key);
    if (fresh) return fresh;
    const rows = await callRead('TrendingManager.fetchCategoryCounts', () =>
      backendClient.rpc('event_category_counts'),
    );
    const counts = Object.fromEntries((rows ?? []).map(({ category, total }) => [category, total]));
    if (rows) QueryCache.set(key, counts);
    return counts;
  },
};
