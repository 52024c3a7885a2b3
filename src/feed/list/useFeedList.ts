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

/** The loaded events: paged, kept live, and in an order that stays put under the reader. */
export function useFeedList(options: FeedListOptions & { now: number }) {
  const { filter, userId, isReady, now } = options;
  const { mode } = filter;
  const { loaded, setLoaded, view, arrivals, marks, ...pages } = useFeedPages(options);
  const isListed = useIsEventListed();
  // Mostly all of them: then the list stays the same object.
  const events = loaded.events.every(isListed) ? loaded.events : loaded.events.filter(isListed);

  const isOpening = view === INITIAL_VIEW_KEY;
  // Whoever has just signed out leaves a list behind that is none of a guest's.
  const isOwn = loaded.userId === userId && loaded.view === view && hasLoadedPage(loaded);
  useCachedFeed({
    userId,
    isReady,
    events: isOpening && isOwn ? events : null,
    onFound(cachedFeed) {
      if (!isOpening) return;
      for (const event of cachedFeed.events) eventStore.learn([event], event._readAt ?? 0);
      setLoaded((before) => withCachedFeed(before, cachedFeed, userId));
    },
  });

  const insert = (event: Event, isOwn: boolean) => {
    arrivals.add(event, isOwn);
    setLoaded((before) => (before.view === view ? withPostedEvent(before, event, isOwn) : before));
  };

  const isCurrent = loaded.mode === mode && (loaded.userId === userId || loaded.userId === null);
  // Of another list only what fits stands in for one that could not be read.
  const isOther = pages.failed && loaded.view !== view;
  const matchingEvents = isOther
    ? events.filter((event) => matchesFeedFilter(event, filter, new Date(now), false))
    : events;
  const visibleEvents = isCurrent ? matchingEvents : NO_EVENTS;
  const knownAt = visibleEvents.length ? loaded.knownAt : undefined;
  // An empty list says so itself, and so does one of another day.
  const isOld = pages.failed && !pages.busy && visibleEvents.length > 0 && !knownAt;
  const wasOld = useRef(false);
  useEffect(() => {
    // Whoever comes back from another tab has been told.
    if (isOld && !wasOld.current) showToast('Failed to load yolvs. Check your connection.', 'error');
    wasOld.current = isOld;
  }, [isOld]);
  return {
    ...pages,
    /** Empty while another mode's or person's list is still the newest. */
    events: visibleEvents,
    hidden: isCurrent ? loaded.hidden : NO_EVENTS,
    /** The list was read for this very filter, its search included. */
    isAnswered: loaded.view === view,
    hasMore: loaded.hasMore,
    turn: loaded.turn,
    late: loaded.late,
    knownAt,
    /** Somebody posted an event just now. */
    async onPosted(row: Event) {
      const viewer = { userId, isFollowing: eventStore.isFollowing };
      const belongs = (event: Event) => isInFeedList(event, filter, viewer, new Date());
      if (!row.id || isEventUnavailable(row) || !belongs(row)) return;
      const event = await FeedManager.fetchSingle(row.id);
      if (event && belongs(event) && (await readEventsForViewer(userId, [event])).length)
        insert(event, false);
    },
    onMoved: (event: Event) => setLoaded((before) => withMovedEvent(before, event)),
    /** The reader has come to this card. */
    onReached(id: string) {
      const at = loaded.events.findIndex((event) => event.id === id);
      // Until the reader's age is known, the list lacks some that belong to it.
      if (at >= 0) marks.read([...loaded.events, ...loaded.hidden], at, userId);
    },
    remove(id: string) {
      arrivals.remove(id);
      setLoaded((before) => withoutEvent(before, id));
    },
    /** An event posted from here stays in front for two minutes, whatever a page says. */
    addPosted: (event: Event) => insert(event, true),
  };
}
