import { inList, quoteValue } from '../../../core/backend/filters';
import { type LatLon, latLonOf } from '../../../core/geo';
import { localDay } from '../../../core/time/time';
import { queryKey } from '../../kit/cacheKeys';
import type { Event } from '../../records';
import { normalizeEvents } from '../normalizeEvent';
import type { DayOrderOptions, DayRange } from './dayOrder';
import { type FollowedHosts, selectEvents, toSearchText } from './eventQuery';
import { isSortedByDay, pageRange } from './pageRange';

export interface FeedRequest {
  /** Starts at 0. */
  page?: number;
  /** Feed filter or single category; "all" applies no filter. */
  category?: string;
  query?: string;
  /** "upcoming", "mine" or "following". All other values use the ranked feed. */
  mode?: string;
  /** Most important first. */
  userInterests?: string[];
  followedIds?: string[];
  /** Approximate location of the viewer. */
  userLat?: number | null;
  userLon?: number | null;
  userId?: string | null;
  dateRange?: DayRange | null;
  /**
   * Day on which the first page of "upcoming" was read. Later pages use it too, so that offsets stay valid
   * after midnight.
   */
  since?: string;
  /** Bypasses the cache, for pull to refresh. */
  refresh?: boolean;
}

export type FeedEvent = Event & { _heatScore?: number };

export interface FeedPage {
  events: FeedEvent[];
  /**
   * Estimated total. Only available with the first page of searches, own events and followed hosts' events.
   */
  total: number;
  page: number;
  hasMore: boolean;
  /** Time of the request. A cached page may have been requested long before it is shown. */
  askedAt?: number;
  /** The request failed; keep showing the old events. */
  failed?: true;
}

/** Number of trending events at the start of "For You", and number of matching events mixed with them. */
export const LEADING_EVENT_COUNT = 5;

export function feedPageKey({
  mode = 'drop',
  category = 'all',
  query = '',
  page = 0,
  userId,
  userInterests = [],
  userLat,
  userLon,
  dateRange,
  since = 'any',
}: FeedRequest) {
  const range = dateRange ? `${dateRange.from ?? ''}_${dateRange.to ?? ''}` : since;
  const location = userLat && userLon ? `${userLat}_${userLon}` : 'anywhere';
  const taste = isSortedByDay(mode) ? '' : userInterests.join();
  return queryKey('feed', mode, category, query, page, userId ?? 'anon', range, location, taste);
}

/** Returns the location whose events come first on each day; null for searches. */
const feedLocationOf = ({ mode, query, userLat, userLon }: FeedRequest): LatLon | null =>
  mode === 'upcoming' && !toSearchText(query) ? latLonOf({ lat: userLat, lon: userLon }) : null;

/**
 * Returns the categories of a feed filter; null for "all". Loads the category table only if needed, to keep
 * startup fast.
 */
export const loadFilterCategories = async (category = 'all'): Promise<ReadonlySet<string> | null> =>
  category === 'all'
    ? null
    : import('./categoryFilters').then(
        ({ categoriesOfFilter }) => categoriesOfFilter(category),
        // If the code fails to load, use the filter's own key, under which most events are stored.
        () => new Set([category]),
      );

/** Returns the sort options for a list by day. Clients sort again when they join pages. */
export const dayOrderOptionsOf = (request: FeedRequest): DayOrderOptions => ({
  days: request.dateRange ?? null,
  near: feedLocationOf(request),
  isSearch: !!toSearchText(request.query),
});

interface FeedPageFilter {
  hosts?: FollowedHosts | null;
  /** Categories of the selected filter. */
  kinds?: ReadonlySet<string> | null;
}

export function selectFeedPage(
  request: FeedRequest,
  columns: string,
  author?: string,
  { hosts, kinds }: FeedPageFilter = {},
) {
  const { page = 0, mode, userId, dateRange, since = localDay() } = request;
  const text = toSearchText(request.query);
  const from = dateRange?.from ?? (mode === 'upcoming' ? since : null);
  let query = selectEvents(columns, {
    author,
    hosts,
    text,
    filter: {
      kinds: kinds && [...kinds],
      whose: mode === 'mine' ? mode : hosts ? 'followed' : undefined,
      from,
      to: dateRange?.to,
    },
    byDayFrom: mode === 'upcoming' ? from : null,
    near: feedLocationOf(request),
    includesUnlisted: mode === 'mine',
    count: page === 0 ? 'estimated' : undefined,
  }).range(...pageRange(mode, page));
  if (kinds) query = query.or(`category.in.${inList(kinds)},categories.ov.{${[...kinds].map(quoteValue)}}`);
  if (dateRange?.to) query = query.lte('event_date', dateRange.to);
  if (mode === 'upcoming' && !text) return query;
  if (from) query = query.gte('ends_on', from);
  if (mode === 'upcoming')
    return query.order('stands_last').order('event_date').order('event_time').order('id');
  if (mode === 'mine')
    return query.eq('author_id', userId!).order('event_date', { ascending: false }).order('id');
  if (text) query = query.order('vibe_count', { ascending: false });
  else query = query.order(hosts ? 'is_over' : 'stands_last');
  return query.order('new_since', { ascending: false }).order('id');
}

/** Normalizes the rows and removes events that are suspended after reports. */
export const toVisibleEvents = (rows: Event[]) =>
  normalizeEvents(rows.filter(({ auto_hidden }) => !auto_hidden));
