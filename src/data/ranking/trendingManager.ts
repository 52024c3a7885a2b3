import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import type { LatLon } from '../../core/geo';
import { addDays, localDay, utcDay, weekdayOf } from '../../core/time/time';
import { selectEvents } from '../events/feeds/eventQuery';
import { normalizeEvents } from '../events/normalizeEvent';
import { cachedReadWithFallback, mapResponse } from '../kit/cachedReadWithFallback';
import { queryKey } from '../kit/cacheKeys';
import { cachedRead } from '../kit/queryCache';
import type { Event } from '../records';
import { sortByScore } from './eventScore';
import { fetchTrending, TRENDING_COLUMNS } from './trendingList';

const MINUTE_MS = 60_000;
const AUTHOR_FIELDS = 'username, avatar_url';

export type RisingEvent = Event & {
  /** Engagement of the last days divided by that of the days before; 1 means no change. */
  _momentum: number;
  _risingPct: number;
};

async function readRising(limit: number): Promise<RisingEvent[] | undefined> {
  const rows = await callRead('TrendingManager.fetchRising', () =>
    backendClient.rpc('get_rising_events', { p_limit: limit }),
  );
  if (!rows?.length) return rows && [];
  const momentum = new Map(rows.map((row) => [row.event_id, Number(row.momentum) || 0]));
  const events = await callRead('TrendingManager.fetchRising:events', () =>
    selectEvents('*', { author: AUTHOR_FIELDS, includesUnlisted: true }).in('id', [...momentum.keys()]),
  );
  if (!events) return undefined;
  const rising = normalizeEvents(events).map((event) => {
    const _momentum = momentum.get(event.id) ?? 0;
    return { ...event, _momentum, _risingPct: Math.round((_momentum - 1) * 100) };
  });
  return sortByScore(rising, ({ _momentum }) => _momentum);
}

/** Returns the coming Sunday; on Sundays, the next one. */
export const endOfWeek = (now = new Date()) => addDays(localDay(now), 7 - weekdayOf(localDay(now)));

export const TrendingManager = {
  fetch: fetchTrending,

  async fetchHotIds(): Promise<Set<string>> {
    const read = async () => {
      const rows = await callRead('TrendingManager.fetchHotIds', () =>
        backendClient.rpc('get_hot_event_ids'),
      );
      return rows && new Set(rows.map(({ event_id }) => event_id));
    };
    return (await cachedRead(queryKey('hot_event_ids'), read, 2 * MINUTE_MS)) ?? new Set();
  },

  /** Returns events that gain engagement faster than before. */
  fetchRising: (limit = 12): Promise<RisingEvent[] | undefined> =>
    cachedRead(queryKey('rising', limit), () => readRising(limit), 2 * MINUTE_MS),

  /**
   * Returns running events, then those that start until tomorrow, most popular first; undefined if the
   * request fails. With a location, the events near it come before all others.
   */
  async fetchHappeningNow(near?: LatLon | null): Promise<Event[] | undefined> {
    const read = (columns: string) => () =>
      mapResponse(
        backendClient.rpc('happening_now', { p_lat: near?.lat, p_lon: near?.lon }).select(columns),
        (rows) => normalizeEvents(rows as object[]),
      );
    const queries = [read(`*, profiles(${AUTHOR_FIELDS})`), read(TRENDING_COLUMNS)];
    return (
      (await cachedReadWithFallback(
        'TrendingManager.fetchHappeningNow',
        queryKey('happening_now', near ? `${near.lat}_${near.lon}` : 'anywhere'),
        queries,
        MINUTE_MS,
      )) ?? undefined
    );
  },

  /**
   * Returns upcoming events of these categories by time: the most liked of each of the next days, then the
   * earliest of later days. Undefined if the request fails.
   */
  async fetchComing(categories: readonly string[], sports: readonly string[] | null) {
    const rows = await callRead('TrendingManager.fetchComing', () =>
      backendClient.rpc('coming_events', {
        p_categories: [...categories],
        p_sports: sports ? [...sports] : undefined,
        p_limit: 40,
      }),
    );
    return rows && normalizeEvents(rows as object[]);
  },

  async fetchThisWeek(): Promise<Event[]> {
    const read = async () => {
      const rows = await callRead('TrendingManager.fetchThisWeek', () =>
        selectEvents(TRENDING_COLUMNS, { author: AUTHOR_FIELDS })
          .gte('event_date', utcDay())
          .lte('event_date', endOfWeek())
          .order('vibe_count', { ascending: false })
          .limit(20),
      );
      return rows && normalizeEvents(rows);
    };
    return (await cachedRead(queryKey('this_week'), read)) ?? [];
  },

  /** Returns the number of upcoming events per feed filter; undefined if the request fails. */
  fetchCategoryCounts: (filters: readonly string[]): Promise<Record<string, number> | undefined> =>
    cachedRead(queryKey('category_counts'), async () => {
      const { CAT_KEY_TO_SUBCATS } = await import('../events/feeds/categoryFilters');
      const sets = filters.map((key) => [
        key,
        key === 'all' ? null : [...(CAT_KEY_TO_SUBCATS[key] ?? [key])],
      ]);
      const rows = await callRead('TrendingManager.fetchCategoryCounts', () =>
        backendClient.rpc('event_category_counts', { p_filters: Object.fromEntries(sets) }),
      );
      return rows && Object.fromEntries(rows.map(({ category, total }) => [category, total]));
    }),
};
