import { backendClient } from '../../../core/backend/backendClient';
import { currentUserId } from '../../../core/backend/currentUser';
import { callRead } from '../../../core/backend/requests';
import { NetworkMonitor } from '../../../device/network/networkMonitor';
import { viewerLocation } from '../../../device/place/viewerLocation';
import { cachedReadWithFallback, mapResponse, withFewerColumns } from '../../kit/cachedReadWithFallback';
import { queryKey, queryKeyPrefix } from '../../kit/cacheKeys';
import { invalidate } from '../../kit/invalidate';
import { dedupe, QueryCache } from '../../kit/queryCache';
import { AUTHOR_COLUMNS, EVENT_WITH_AUTHOR, type Event } from '../../records';
import { requestPlannedEvents } from '../door/ownTickets';
import { normalizeEvent } from '../normalizeEvent';
import { markFriendsEvents, sortLatestFirst, sortUpcomingEvents } from './dayOrder';
import { type EventFilter, type FollowedHosts, selectFollowedIds, toSearchText } from './eventQuery';
import {
  dayOrderOptionsOf,
  type FeedPage,
  type FeedRequest,
  feedPageKey,
  loadFilterCategories,
  selectFeedPage,
  toVisibleEvents,
} from './feedPage';
import { isSortedByDay, PAGE_SIZE, pageSize } from './pageRange';
import type { SearchResults } from './searchAll';

// Requested only if the backend rejects the query for all columns.
const FALLBACK_PAGE_COLUMNS =
  'id, title, description, media, cover_url, vibe_count, rsvp_count, event_date, event_time, venue_name, category, categories, ends_on, stands_last, author_id, lat, lon, price, created_at, new_since, is_verified, contact_phone, contact_email, age_min, age_max, tags, ticket_url, capacity, max_attendees, is_sold_out, going, status, deleted_at, rsvp_tiers, full_tiers';
const FALLBACK_EVENT_COLUMNS =
  'id, title, description, media, vibe_count, going, event_date, event_time, venue_name, category, categories, author_id, lat, lon, price, rsvp_tiers, full_tiers, created_at';
const PREFETCH_DELAY_MS = 800;

/** Returns the hosts whom the user follows; undefined if they can't be read. */
async function readFollowedHosts({ followedIds, userId }: FeedRequest): Promise<FollowedHosts | undefined> {
  if (!userId) return { ids: [], followerId: '' };
  if (followedIds?.length) return { ids: followedIds, followerId: userId };
  const rows = await callRead('FeedManager.readFollowedHosts', () => selectFollowedIds(userId));
  return rows && { ids: rows.map(({ following_id }) => following_id), followerId: userId };
}

async function loadPage(request: FeedRequest): Promise<FeedPage> {
  const { page = 0, mode = 'drop', userId } = request;
  const askedAt = Date.now();
  const empty: FeedPage = { events: [], total: 0, page, hasMore: false };
  if (mode === 'mine' && !userId) return empty;

  const hosts = mode === 'following' ? await readFollowedHosts(request) : null;
  if (hosts === undefined) return { ...empty, failed: true };
  if (hosts && !hosts.ids.length) return empty;
  const kinds = await loadFilterCategories(request.category);
  const isSearch = !!toSearchText(request.query);
  const unranked = (events: Event[]) => events;
  // Loaded separately, because the opening feed needs no ranking. If the code fails to load, the order stays
  // as it is.
  const ranking =
    !isSearch && !isSortedByDay(mode)
      ? import('./rankedPage').then(
          ({ prepareRanking }) => prepareRanking(request, !!hosts),
          () => unranked,
        )
      : unranked;

  const order = async (events: Event[]) => {
    if (mode === 'upcoming') {
      const byDay = dayOrderOptionsOf(request);
      return sortUpcomingEvents(markFriendsEvents(events, byDay, new Date()), byDay);
    }
    if (mode === 'mine') return sortLatestFirst(events);
    return (await ranking)(events);
  };

  const read = (columns: string, author?: string) => () =>
    mapResponse(selectFeedPage(request, columns, author, { hosts, kinds }), async (data, total) => {
      const rows = data as unknown as Event[];
      const hasMore = rows.length === pageSize(mode, page);
      return { events: await order(toVisibleEvents(rows)), total, page, hasMore, askedAt };
    });
  const queries = withFewerColumns(read('*', AUTHOR_COLUMNS), read(FALLBACK_PAGE_COLUMNS));
  const result = await callRead(`FeedManager.fetchPage:${mode}`, queries, { attempts: 3 });
  return result ?? { ...empty, failed: true };
}

/** Home feed, search for events and people, and single events. */
export const FeedManager = {
  PAGE_SIZE,

  async fetchPage(request: FeedRequest = {}): Promise<FeedPage> {
    const key = feedPageKey(request);
    if (request.refresh) QueryCache.invalidate(queryKeyPrefix('feed'));
    // `get` deletes an expired page, so read the stale copy first.
    const stale = QueryCache.getStale<FeedPage>(key);
    const fresh = QueryCache.get<FeedPage>(key);
    if (fresh) return fresh;
    const loading = dedupe(
      key,
      () => loadPage(request),
      (page) => {
        if (!page.failed) QueryCache.set(key, page);
      },
    );
    return stale ?? loading;
  },

  /** Returns a page of the list that the feed opens with. */
  async fetchOpening(userId: string | null, at = viewerLocation.whenLoaded(), page = 0): Promise<FeedPage> {
    const location = await at;
    return FeedManager.fetchPage({
      mode: 'upcoming',
      userId,
      userLat: location?.lat,
      userLon: location?.lon,
      page,
    });
  },

  /** Loads the next page into the cache, unless the connection is metered; then calls `onReady`. */
  prefetchPage(request: FeedRequest = {}, onReady?: () => void) {
    if (request.mode === 'mine') return;
    const next = { ...request, page: (request.page ?? 0) + 1, refresh: false };
    const load = async () => {
      if (await NetworkMonitor.isMetered()) return;
      const { failed } = await FeedManager.fetchPage(next);
      if (!failed) onReady?.();
    };
    if (!QueryCache.get(feedPageKey(next))) setTimeout(load, PREFETCH_DELAY_MS);
  },

  /** Returns the upcoming popular event that suits the user best. */
  async fetchFeatured(request: FeedRequest = {}): Promise<Event | null> {
    const { readFeatured } = await import('./featured');
    return readFeatured(request);
  },

  /** Finds events, upcoming ones first, and people; undefined if the request fails. */
  async searchAll(text: string, filter?: EventFilter): Promise<SearchResults | undefined> {
    const { searchAll } = await import('./searchAll');
    return searchAll(text, filter);
  },

  /** Returns an event; null if the viewer can't see it, undefined if the request fails. */
  async fetchSingle(eventId: string): Promise<Event | null | undefined> {
    const read = (columns: string) => async () => {
      const response = await mapResponse(
        backendClient.from('events').select(columns).eq('id', eventId).maybeSingle(),
        (row) => normalizeEvent(row as object),
      );
      if (response.data || response.error || !(await currentUserId())) return response;
      const { data, error } = await requestPlannedEvents(eventId);
      return error ? { data: null, error } : { data: data?.[0]?.event ?? null, error };
    };
    const queries = [read(EVENT_WITH_AUTHOR), read(FALLBACK_EVENT_COLUMNS)];
    return cachedReadWithFallback(`FeedManager.fetchSingle:${eventId}`, queryKey('event', eventId), queries);
  },

  /** Returns the ID of the next date of a repeating event, or null. */
  fetchNextDate: (eventId: string) =>
    callRead('FeedManager.fetchNextDate', () => backendClient.rpc('next_date', { p_event_id: eventId })),

  /** Invalidates cached feed pages and the given event. Call it after writing events. */
  invalidate: (eventId?: string | null) => invalidate('event', { eventId }),
};
