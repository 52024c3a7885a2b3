import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { report } from '../../core/backend/report';
import { useLatest } from '../../core/hooks/useLatest';
import { isEqual } from '../../core/isEqual';
import { localDay } from '../../core/time/time';
import { isScrolling, runWhenIdle } from '../../core/whenIdle';
import { type DayOrderOptions, eventsInFinalOrder } from '../../data/events/feeds/dayOrder';
import { FeedManager } from '../../data/events/feeds/feedManager';
import { dayOrderOptionsOf } from '../../data/events/feeds/feedPage';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import { onResume } from '../../device/onResume';
import { useViewerLocation } from '../../device/place/viewerLocation';
import { createViewerStateReader } from '../../eventkit/eventReads';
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
  /** False until it is known who is here. */
  isReady: boolean;
  interests: string[];
  refreshKey: number;
  /** The reader has just signed in for a card of this list. */
  keepsPlace: () => boolean;
}

/** Why it loads: the reader asked for it, the reader came to the end, or something else changed. */
type ReadReason = 'asked' | 'end' | 'change';

/**
 * The feed's pages, read as the reader comes to them. They don't stand in `usePages`: a ranked list is dealt on this
 * device and anew at every pull, and one by time holds back what stands behind events that are still to come.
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
  const [atEnd, setAtEnd] = useState(false);
  const [seed, setSeed] = useState(Date.now);
  const [arrivals] = useState(createRecentPosts);
  const [marks] = useState(createViewerStateReader);
  /** When the page was asked for whose marks were read last: one out of the cache needs no others. */
  const marksFor = useRef<number | null>(null);
  const appendsAhead = useRef(false);
  const start = useLatest();

  const location = useViewerLocation();
  const { mode, category, range } = filter;
  const isByTime = mode === 'upcoming';
  // Also where "Upcoming" is there as a whole: a search finds new hosts' events that the list leaves to others.
  const query = filter.query.trim();
  const view = feedViewKey(filter, query);

  const applyPage = (
    page: FetchedFeedPage,
    { near: sortLocation = null, isSearch }: DayOrderOptions,
    reason: ReadReason,
  ) => {
    const listRequest: FeedListRequest = { view, mode, userId, days: range, near: sortLocation, isSearch };
    if (reason === 'end') return setLoaded((before) => withNextPage(before, page, listRequest));
    const missing = arrivals.missingIn(page.events, page.askedAt);
    setLoaded((before) => {
      // A guest who signs in begins anew, unless they are in the middle of a card.
      const isSameList =
        before.view === view && (before.userId === userId || (!before.userId && keepsPlace()));
      return withFirstPage(before, page, listRequest, {
        ...missing,
        keepsPlace: isSameList && reason === 'change',
      });
    });
  };

  const readMarks = ({ events, askedAt }: FetchedFeedPage, reason: ReadReason) => {
    marks.read(events, 0, userId, reason !== 'end' && askedAt !== marksFor.current);
    marksFor.current = askedAt;
  };

  /** Adds the small first page's successor early: during a scroll it would cost several frames. */
  const appendAhead = () => {
    if (isScrolling()) return;
    appendsAhead.current = true;
    setAtEnd(true);
  };

  const load = async (reason: ReadReason, page = 0) => {
    const isLatest = start();
    const isAutomatic = appendsAhead.current;
    appendsAhead.current = false;
    const nextSeed = reason === 'asked' ? Date.now() : seed;
    setSeed(nextSeed);
    setBusy(reason);
    setAtEnd(false);
    const baseRequest = { page, category, query, mode, userId, dateRange: range, userInterests: interests };
    const since = isByTime && page ? loaded.since : undefined;
    const request = { ...baseRequest, since, userLat: location?.lat, userLon: location?.lon };
    const read = await readFeedPage({ ...request, refresh: reason === 'asked' }, nextSeed).catch((error) => {
      report('Feed.load', error, { mode, page });
      return null;
    });
    if (!isLatest()) return;
    setBusy(null);
    setFailed(!read);
    if (!read) return;
    const order = dayOrderOptionsOf(request);
    applyPage(read, order, reason);
    readMarks(read, reason);
    // The page after an automatic one waits until the reader scrolls there.
    if (read.hasMore && !isAutomatic)
      FeedManager.prefetchPage(
        isByTime ? { ...request, since: since ?? localDay(read.askedAt) } : request,
        isByTime && !page ? () => runWhenIdle(() => isLatest() && appendAhead(), IDLE_TIMEOUT_MS) : undefined,
      );
    // So little that the reader stands at the end already.
    const visibleEvents = isByTime && read.hasMore ? eventsInFinalOrder(read.events, order) : read.events;
    if (visibleEvents.length < MIN_VISIBLE_EVENTS) setAtEnd(true);
  };

  // The end may come into view while a page is on its way, or a page may add next to nothing.
  const { next } = loaded;
  // A list whose own first page is missing has no end to read on from.
  const canLoadMore = loaded.hasMore && hasLoadedPage(loaded) && loaded.view === view;
  const loadNextPage = useEffectEvent(() => load('end', next));
  useEffect(() => {
    if (atEnd && !busy && !failed && canLoadMore) void loadNextPage();
  }, [atEnd, busy, failed, canLoadMore, next]);

  const removePastEvents = useEffectEvent(() => {
    // Asked for while the phone's clock ran a day ahead, it lacks what is on today.
    if (isByTime && loaded.since && loaded.since > localDay()) void load('asked');
    else setLoaded((before) => withoutPastEvents(before, new Date()));
  });
  useEffect(() => {
    // The feed may have lain hidden for a night.
    removePastEvents();
    return onResume(() => removePastEvents());
  }, []);
  const reload = useEffectEvent(() => load('change'));
  useWhenOnline(() => {
    if (!failed || busy) return;
    if (hasLoadedPage(loaded) && loaded.view === view) setFailed(false);
    else void load('change');
  });
  const ranking = isRankedMode(mode) ? interests.join() : '';
  useEffect(() => {
    if (isReady) void reload();
  }, [isReady, userId, view, ranking]);

  const sortLocation = isByTime && !query ? location : null;
  const onPlace = useEffectEvent(() => {
    if (!sortLocation || loaded.view !== view || !hasLoadedPage(loaded) || isEqual(loaded.near, sortLocation))
      return;
    // The loaded pages lack nearby events that stand further down in the old order.
    if (loaded.near || loaded.hasMore) void reload();
    else setLoaded((before) => withViewerLocation(before, sortLocation));
  });
  useEffect(() => onPlace(), [sortLocation, loaded.turn]);

  const pressed = useRef(refreshKey);
  useEffect(() => {
    if (pressed.current === refreshKey) return;
    pressed.current = refreshKey;
    FeedManager.invalidate();
    void reload();
  }, [refreshKey]);

  return {
    loaded,
    setLoaded,
    view,
    busy,
    failed,
    arrivals,
    marks,
    /** Deals and reads anew. */
    refresh: () => void load('asked'),
    /** Reads again after something was saved; what is shown keeps its place. */
    renew: () => void load('change'),
    /** The reader comes to the end. The list says so with each new drawing: what is known must not cause another. */
    loadMore() {
      if (!atEnd) setAtEnd(true);
    },
    /** Reads the next page again after it failed; `loadMore` must not, or a list without answers would ask for ever. */
    retryMore() {
      setAtEnd(true);
      setFailed(false);
    },
  };
}
