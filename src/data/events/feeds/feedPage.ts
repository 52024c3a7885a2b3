import { inList, quoteValue } from '../../../core/backend/filters';
import { type LatLon, latLonOf } from '../../../core/geo';
import { addDays, localDay } from '../../../core/time/time';
import { queryKey } from '../../kit/cacheKeys';
import type { Event } from '../../records';
import { MAX_EVENT_DAYS } from '../eventHours';
import { normalizeEvents } from '../normalizeEvent';
import type { DayOrderOptions, DayRange } from './dayOrder';
import { type FollowedHosts, selectEvents, toSearchText } from './eventQuery';
import { isSortedByDay, pageRange } from './pageRange';

export interface FeedRequest {
  /** From 0. */
  page?: number;
  /** A feed filter or a single category; "all" filters nothing. */
  category?: string;
  query?: string;
  /** "upcoming", "mine" and "following"; every other mode is the ranked feed. */
  mode?: string;
  /** Most important first. */
  userInterests?: string[];
  followedIds?: string[];
  /** Roughly where the viewer is. */
  userLat?: number | null;
  userLon?: number | null;
  userId?: string | null;
  dateRange?: DayRange | null;
  /** The day on which "upcoming" was read from its start: its further pages are counted from there, also after midnight. */
  since?: string;
  /** A pull to refresh: nothing cached is good enough. */
  refresh?: boolean;
}

export type FeedEvent = Event & { _heatScore?: number };

export interface FeedPage {
  events: FeedEvent[];
  /** About how many there are in all; told with the first page of a search, of one's own and of followed hosts' events. */
  total: number;
  page: number;
  hasMore: boolean;
  /** When it was asked for; a page may come out of the cache. */
  askedAt?: number;
  /** Nothing could be read: keep what is shown. */
  failed?: true;
}

/** "For You" begins with so many trending events, and as many that match the user's interests. */
export const LEADING_MATCHES = 5;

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

/** What each day of the list begins with lies around this place; a search finds by day alone. */
const feedLocationOf = ({ mode, query, userLat, userLon }: FeedRequest): LatLon | null =>
  mode === 'upcoming' && !toSearchText(query) ? latLonOf({ lat: userLat, lon: userLon }) : null;

/** The categories that a feed filter finds; null for "all". The feed opens with that, and without the table of the others. */
export const loadFilterCategories = async (category = 'all'): Promise<ReadonlySet<string> | null> =>
  category === 'all'
    ? null
    : import('./categoryFilters').then(
        ({ categoriesOfFilter }) => categoriesOfFilter(category),
        // Most events are filed under the filter's own key.
        () => new Set([category]),
      );

/** How a list by day is asked for, and sorted once more where its pages meet. */
export const dayOrderOptionsOf = (request: FeedRequest): DayOrderOptions => ({
  days: request.dateRange ?? null,
  near: feedLocationOf(request),
  isSearch: !!toSearchText(request.query),
});

interface FeedPageFilter {
  hosts?: FollowedHosts | null;
  /** The categories that the chosen one finds. */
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
  const near = feedLocationOf(request);
  const from = dateRange?.from ?? (mode === 'upcoming' ? since : null);
  let query = selectEvents(columns, {
    author,
    hosts,
    text,
    wanted: {
      kinds: kinds && [...kinds],
      whose: mode === 'mine' ? mode : hosts ? 'followed' : undefined,
      from,
      to: dateRange?.to,
    },
    near,
    isAhead: mode === 'upcoming',
    isNamed: mode === 'mine',
    count: page === 0 ? 'estimated' : undefined,
  }).range(...pageRange(mode, page));
  if (kinds) query = query.or(`category.in.${inList(kinds)},categories.ov.{${[...kinds].map(quoteValue)}}`);
  if (from) query = query.gte('event_date', addDays(from, -MAX_EVENT_DAYS)).gte('ends_on', from);
  if (dateRange?.to) query = query.lte('event_date', dateRange.to);
  if (near) return query;
  if (mode === 'upcoming' && text) query = query.order('stands_last');
  if (mode === 'upcoming')
    return query.order('event_date').order('stands_last').order('event_time').order('id');
  if (mode === 'mine')
    return query.eq('author_id', userId!).order('event_date', { ascending: false }).order('id');
  if (text) query = query.order('vibe_count', { ascending: false });
  else query = query.order(hosts ? 'is_over' : 'stands_last');
  return query.order('new_since', { ascending: false }).order('id');
}

/** What came from the backend, without what its reports have hidden. */
export const toVisibleEvents = (rows: Event[]) =>
  normalizeEvents(rows.filter(({ auto_hidden }) => !auto_hidden));
