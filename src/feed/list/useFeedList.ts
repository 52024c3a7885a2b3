import { useEffect, useRef } from 'react';
import { showToast } from '../../core/toast';
import { FeedManager } from '../../data/events/feeds/feedManager';
import type { Event } from '../../data/records';
import { isEventUnavailable } from '../../eventkit/eventAvailability';
import { eventStore, useIsEventListed } from '../../eventkit/eventStore';
import { isInFeedList, matchesFeedFilter } from '../feedFilter';
import { readEventsForViewer } from '../visibleEvents';
import {
  hasLoadedPage,
  INITIAL_VIEW_KEY,
  NO_EVENTS,
  withCachedFeed,
  withMovedEvent,
  withoutEvent,
  withPostedEvent,
} from './feedListState';
import { useCachedFeed } from './useCachedFeed';
import { type FeedListOptions, useFeedPages } from './useFeedPages';

/** Returns the feed's events with pagination and live updates. Visible events keep their order. */
export function useFeedList(options: FeedListOptions & { now: number }) {
  const { filter, userId, isReady, now } = options;
  const { mode } = filter;
  const { loaded, setLoaded, view, recentPosts, viewerStatuses, ...pages } = useFeedPages(options);
  const isListed = useIsEventListed();
  // Usually all events pass, so reuse the array to avoid re-rendering.
  const events = loaded.events.every(isListed) ? loaded.events : loaded.events.filter(isListed);

  const isOpening = view === INITIAL_VIEW_KEY;
  // After signing out, the previous user's list must not be cached for the signed-out state.
  const isOwn = loaded.userId === userId && loaded.view === view && hasLoadedPage(loaded);
  useCachedFeed({
    userId,
    isReady,
    events: isOpening && isOwn ? events : null,
    onLoaded(cachedFeed) {
      if (!isOpening) return;
      for (const event of cachedFeed.events) eventStore.learn([event], event._readAt ?? 0);
      setLoaded((before) => withCachedFeed(before, cachedFeed, userId));
    },
  });

  const insert = (event: Event, isOwn: boolean) => {
    recentPosts.add(event, isOwn);
    setLoaded((before) => (before.view === view ? withPostedEvent(before, event, isOwn) : before));
  };

  const isCurrent = loaded.mode === mode && (loaded.userId === userId || loaded.userId === null);
  // If loading failed, show the matching events of the previous list.
  const showsPreviousList = pages.failed && loaded.view !== view;
  const matchingEvents = showsPreviousList
    ? events.filter((event) => matchesFeedFilter(event, filter, new Date(now), false))
    : events;
  const visibleEvents = isCurrent ? matchingEvents : NO_EVENTS;
  const knownAt = visibleEvents.length ? loaded.knownAt : undefined;
  // Show a toast only for lists that look current. Empty and cached lists have their own error message.
  const isOutdated = pages.failed && !pages.busy && visibleEvents.length > 0 && !knownAt;
  const wasOld = useRef(false);
  useEffect(() => {
    // Don't repeat the toast when the user returns from another tab.
    if (isOutdated && !wasOld.current) showToast('Failed to load yolvs. Check your connection.', 'error');
    wasOld.current = isOutdated;
  }, [isOutdated]);
  return {
    ...pages,
    /** Empty while only the list of another mode or user is loaded. */
    events: visibleEvents,
    hidden: isCurrent ? loaded.hidden : NO_EVENTS,
    /** True if the list was loaded with the current filter, including the search. */
    isAnswered: loaded.view === view,
    hasMore: loaded.hasMore,
    revision: loaded.revision,
    insertedIds: loaded.insertedIds,
    laterIds: loaded.laterIds,
    knownAt,
    /** Handles a newly posted event of any user. */
    async onPosted(row: Event) {
      const viewer = { userId, isFollowing: eventStore.isFollowing };
      const matchesFilter = (event: Event) => isInFeedList(event, filter, viewer, new Date());
      if (!row.id || isEventUnavailable(row) || !matchesFilter(row)) return;
      const event = await FeedManager.fetchSingle(row.id);
      if (event && matchesFilter(event) && (await readEventsForViewer(userId, [event])).length)
        insert(event, false);
    },
    onMoved: (event: Event) => setLoaded((before) => withMovedEvent(before, event)),
    /** Called when the user has scrolled to this card. */
    onReached(id: string) {
      const index = loaded.events.findIndex((event) => event.id === id);
      // Include events hidden because of the viewer's age: they are shown once it is known.
      if (index >= 0) viewerStatuses.read([...loaded.events, ...loaded.hidden], index, userId);
    },
    remove(id: string) {
      recentPosts.remove(id);
      setLoaded((before) => withoutEvent(before, id));
    },
    /** The user's new event stays at the top for two minutes, even if refetched pages don't contain it. */
    addPosted: (event: Event) => insert(event, true),
  };
}
