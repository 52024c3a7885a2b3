import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { report } from '../../core/backend/report';
import { useLatest } from '../../core/hooks/useLatest';
import { isEqual } from '../../core/isEqual';
import { localDay } from '../../core/time/time';
import { isScrolling, runAfterFirstScroll, runWhenIdle } from '../../core/whenIdle';
import { type DayOrderOptions, eventsInFinalOrder } from '../../data/events/feeds/dayOrder';
import { FeedManager } from '../../data/events/feeds/feedManager';
import { dayOrderOptionsOf } from '../../data/events/feeds/feedPage';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import { onResume } from '../../device/onResume';
import { useViewerLocation } from '../../device/place/viewerLocation';
import { createViewerStatusReader } from '../../eventkit/eventReads';
import { type FeedFilter, isRankedMode } from '../feedFilter';
import {
  type FeedListRequest,
  feedViewKey,
  hasLoadedPage,
  initialFeedList,
  prefetchedFeedList,
  withFirstPage,
  withNextPage,
  withoutPastEvents,
  withViewerLocation,
} from './feedListState';
import { type FetchedFeedPage, readFeedPage } from './readFeedPage';
import { createRecentPosts } from './recentPosts';

const MIN_VISIBLE_EVENTS = 5;
const IDLE_TIMEOUT_MS = 3000;

export interface FeedListOptions {
  filter: FeedFilter;
  userId: string | null;
  /** False until the session has loaded. */
  isReady: boolean;
  interests: string[];
  refreshKey: number;
  /** Returns whether the user has just signed in from a card of this list. */
  keepsPlace: () => boolean;
}

/** Why a page is loaded: the user refreshed, the user reached the end, or something else changed. */
type ReadReason = 'asked' | 'end' | 'change';

/**
 * Loads the feed's pages as the user scrolls. `usePages` doesn't fit: ranked lists are shuffled on the
 * device, and lists sorted by time hold back events until earlier ones have loaded.
 */
export function useFeedPages({
  filter,
  userId,
  isReady,
  interests,
  refreshKey,
  keepsPlace,
}: FeedListOptions) {
  const [loaded, setLoaded] = useState(() => (isReady ? prefetchedFeedList(userId) : initialFeedList(null)));
  const [busy, setBusy] = useState<ReadReason | null>('change');
  const [failed, setFailed] = useState(false);
  const [isAtEnd, setAtEnd] = useState(false);
  const [seed, setSeed] = useState(Date.now);
  const [recentPosts] = useState(createRecentPosts);
  const [viewerStatuses] = useState(createViewerStatusReader);
  /** Request time of the page whose viewer states were last read. A cached page doesn't need them again. */
  const viewerStatusesReadFor = useRef<number | null>(null);
  const isPrefetching = useRef(false);
  const start = useLatest();

  const location = useViewerLocation();
  const { mode, category, range } = filter;
  const isSortedByTime = mode === 'upcoming';
  // Always send the search to the backend, even if "Upcoming" is loaded completely: it also finds events of
  // new hosts, which that list limits.
  const query = filter.query.trim();
  const view = feedViewKey(filter, query);

  const applyPage = (
    page: FetchedFeedPage,
    { near: sortLocation = null, isSearch }: DayOrderOptions,
    reason: ReadReason,
  ) => {
    const listRequest: FeedListRequest = { view, mode, userId, days: range, near: sortLocation, isSearch };
    if (reason === 'end') return setLoaded((before) => withNextPage(before, page, listRequest));
    const missingPosts = recentPosts.missingIn(page.events, page.askedAt);
    setLoaded((before) => {
      // Start a new list after signing in, unless the user did so from one of its cards.
      const isSameList =
        before.view === view && (before.userId === userId || (!before.userId && keepsPlace()));
      return withFirstPage(before, page, listRequest, {
        ...missingPosts,
        keepsPlace: isSameList && reason === 'change',
      });
    });
  };

  const readViewerStates = ({ events, askedAt }: FetchedFeedPage, reason: ReadReason) => {
    viewerStatuses.read(events, 0, userId, reason !== 'end' && askedAt !== viewerStatusesReadFor.current);
    viewerStatusesReadFor.current = askedAt;
  };

  /**
   * Loads the second page early, because the first one is small. Doing it while scrolling would drop several
   * frames.
   */
  const prefetchSecondPage = () => {
    if (isScrolling()) return;
    isPrefetching.current = true;
    setAtEnd(true);
  };

  const load = async (reason: ReadReason, page = 0) => {
    const isLatest = start();
    const isAutomatic = isPrefetching.current;
    isPrefetching.current = false;
    const nextSeed = reason === 'asked' ? Date.now() : seed;
    setSeed(nextSeed);
    setBusy(reason);
    setAtEnd(false);
    const baseRequest = { page, category, query, mode, userId, dateRange: range, userInterests: interests };
    const since = isSortedByTime && page ? loaded.since : undefined;
    const request = { ...baseRequest, since, userLat: location?.lat, userLon: location?.lon };
    const read = await readFeedPage({ ...request, refresh: reason === 'asked' }, nextSeed).catch((error) => {
      report('Feed.load', error, { mode, page });
      return null;
    });
    if (!isLatest()) return;
    setBusy(null);
    setFailed(!read);
    if (!read) return;
    const orderOptions = dayOrderOptionsOf(request);
    applyPage(read, orderOptions, reason);
    readViewerStates(read, reason);
    // After an automatic page, wait until the user scrolls before prefetching the next one.
    if (read.hasMore && !isAutomatic)
      runAfterFirstScroll(() => {
        if (!isLatest()) return;
        FeedManager.prefetchPage(
          isSortedByTime ? { ...request, since: since ?? localDay(read.askedAt) } : request,
          isSortedByTime && !page
            ? () => runWhenIdle(() => isLatest() && prefetchSecondPage(), IDLE_TIMEOUT_MS)
            : undefined,
        );
      });
    // With so few events, the end of the list is visible already.
    const visibleEvents =
      isSortedByTime && read.hasMore ? eventsInFinalOrder(read.events, orderOptions) : read.events;
    if (visibleEvents.length < MIN_VISIBLE_EVENTS) setAtEnd(true);
  };

  const { next } = loaded;
  // Load further pages only if the first one of this list has loaded.
  const canLoadMore = loaded.hasMore && hasLoadedPage(loaded) && loaded.view === view;
  const loadNextPage = useEffectEvent(() => load('end', next));
  // Also runs after each page: the end may still be visible, as a page may add hardly any events.
  useEffect(() => {
    if (isAtEnd && !busy && !failed && canLoadMore) void loadNextPage();
  }, [isAtEnd, busy, failed, canLoadMore, next]);

  const removePastEvents = useEffectEvent(() => {
    // The first page was requested while the device's clock was a day ahead, so it lacks today's events.
    if (isSortedByTime && loaded.since && loaded.since > localDay()) void load('asked');
    else setLoaded((before) => withoutPastEvents(before, new Date()));
  });
  useEffect(() => {
    // The feed may have been in the background overnight.
    removePastEvents();
    return onResume(() => removePastEvents());
  }, []);
  const reload = useEffectEvent(() => load('change'));
  /**
   * Retries the next page after an error. `loadMore` must not do that, or it would retry endlessly while
   * offline.
   */
  const retryMore = () => {
    // The list reports its end only once, so request the page again here.
    setAtEnd(true);
    setFailed(false);
  };
  useWhenOnline(() => {
    if (!failed || busy) return;
    if (hasLoadedPage(loaded) && loaded.view === view) retryMore();
    else void load('change');
  });
  const ranking = isRankedMode(mode) ? interests.join() : '';
  useEffect(() => {
    if (isReady) void reload();
  }, [isReady, userId, view, ranking]);

  const sortLocation = isSortedByTime && !query ? location : null;
  const onLocationChange = useEffectEvent(() => {
    if (!sortLocation || loaded.view !== view || !hasLoadedPage(loaded) || isEqual(loaded.near, sortLocation))
      return;
    // Refetch: nearby events may be on pages that haven't loaded in the old order.
    if (loaded.near || loaded.hasMore) void reload();
    else setLoaded((before) => withViewerLocation(before, sortLocation));
  });
  useEffect(() => onLocationChange(), [sortLocation, loaded.revision]);

  const handledRefreshKey = useRef(refreshKey);
  useEffect(() => {
    if (handledRefreshKey.current === refreshKey) return;
    handledRefreshKey.current = refreshKey;
    FeedManager.invalidate();
    void reload();
  }, [refreshKey]);

  return {
    loaded,
    setLoaded,
    view,
    busy,
    failed,
    recentPosts,
    viewerStatuses,
    /** Refetches and reshuffles the list. */
    refresh: () => void load('asked'),
    /** Refetches the list after a change. Visible events keep their positions. */
    refetch: () => void load('change'),
    /**
     * Called when the end of the list is visible, possibly on every render. Set the state only once to avoid
     * an endless loop.
     */
    loadMore() {
      if (!isAtEnd) setAtEnd(true);
    },
    retryMore,
  };
}
