import { useEffect, useRef } from 'react';
import { tell } from '../../core/tell';
import { FeedManager } from '../../data/events/feeds/feedManager';
import type { Event } from '../../data/records';
import { eventStore, useStanding } from '../../eventkit/eventStore';
import { isOff } from '../../eventkit/isOff';
import { belongsInList, passesFilter } from '../filter';
import { eventsForViewer } from '../viewer';
import { isRead, NONE, OPENING_VIEW, withLastVisit, withMoved, without, withPosted } from './loaded';
import { type FeedListOptions, useFeedPages } from './useFeedPages';
import { useLastVisit } from './useLastVisit';

/** The loaded events: paged, kept live, and in an order that stays put under the reader. */
export function useFeedList(given: FeedListOptions & { now: number }) {
  const { filter, userId, isReady, now } = given;
  const { mode } = filter;
  const { loaded, setLoaded, view, arrivals, marks, ...pages } = useFeedPages(given);
  const stands = useStanding();
  // Mostly all of them: then the list stays the same object.
  const events = loaded.events.every(stands) ? loaded.events : loaded.events.filter(stands);

  const isOpening = view === OPENING_VIEW;
  // Whoever has just signed out leaves a list behind that is none of a guest's.
  const isOwn = loaded.userId === userId && loaded.view === view && isRead(loaded);
  useLastVisit({
    userId,
    isReady,
    events: isOpening && isOwn ? events : null,
    onFound(found) {
      if (!isOpening) return;
      for (const event of found.events) eventStore.learn([event], event._readAt ?? 0);
      setLoaded((before) => withLastVisit(before, found, userId));
    },
  });

  const insert = (event: Event, isOwn: boolean) => {
    arrivals.add(event, isOwn);
    setLoaded((before) => (before.view === view ? withPosted(before, event, isOwn) : before));
  };

  const isCurrent = loaded.mode === mode && (loaded.userId === userId || loaded.userId === null);
  // Of another list only what fits stands in for one that could not be read.
  const isOther = pages.failed && loaded.view !== view;
  const fitting = isOther
    ? events.filter((event) => passesFilter(event, filter, new Date(now), false))
    : events;
  const shown = isCurrent ? fitting : NONE;
  const knownAt = shown.length ? loaded.knownAt : undefined;
  // An empty list says so itself, and so does one of another day.
  const isOld = pages.failed && !pages.busy && shown.length > 0 && !knownAt;
  const wasOld = useRef(false);
  useEffect(() => {
    // Whoever comes back from another tab has been told.
    if (isOld && !wasOld.current) tell('Failed to load yolvs. Check your connection.', 'error');
    wasOld.current = isOld;
  }, [isOld]);
  return {
    ...pages,
    /** Empty while another mode's or person's list is still the newest. */
    events: shown,
    hidden: isCurrent ? loaded.hidden : NONE,
    /** The list was read for this very filter, its search included. */
    isAnswered: loaded.view === view,
    hasMore: loaded.hasMore,
    turn: loaded.turn,
    late: loaded.late,
    knownAt,
    /** Somebody posted an event just now. */
    async onPosted(row: Event) {
      const viewer = { userId, isFollowing: eventStore.isFollowing };
      const belongs = (event: Event) => belongsInList(event, filter, viewer, new Date());
      if (!row.id || isOff(row) || !belongs(row)) return;
      const event = await FeedManager.fetchSingle(row.id);
      if (event && belongs(event) && (await eventsForViewer(userId, [event])).length) insert(event, false);
    },
    onMoved: (event: Event) => setLoaded((before) => withMoved(before, event)),
    /** The reader has come to this card. */
    onReached(id: string) {
      const at = loaded.events.findIndex((event) => event.id === id);
      // Until the reader's age is known, the list lacks some that belong to it.
      if (at >= 0) marks.read([...loaded.events, ...loaded.hidden], at, userId);
    },
    remove(id: string) {
      arrivals.remove(id);
      setLoaded((before) => without(before, id));
    },
    /** An event posted from here stays in front for two minutes, whatever a page says. */
    addPosted: (event: Event) => insert(event, true),
  };
}
