import type { LatLon } from '../../core/geo';
import { isEqual } from '../../core/isEqual';
import { localDay } from '../../core/time/time';
import type { CachedFeed } from '../../data/events/cachedEvents';
import { isOver } from '../../data/events/eventHours';
import { type FeedPage, feedPageKey } from '../../data/events/feeds/feedPage';
import { QueryCache } from '../../data/kit/queryCache';
import type { Event } from '../../data/records';
import { viewerLocation } from '../../device/place/viewerLocation';
import { type FeedFilter, INITIAL_FILTER } from '../feedFilter';
import { appendNewEvents, insertPostedEvent, refreshInPlace } from '../feedOrder';
import { filterVisibleEvents } from '../visibleEvents';
import { addPageByTime, eventsBehindPage, type TimeOrderedEvents } from './timeOrder';

/** What a list is asked with; one of another mode or person is never shown. */
export interface FeedListRequest {
  view: string;
  mode: FeedFilter['mode'];
  userId: string | null;
  days: FeedFilter['range'];
  /** Each day begins with what lies around this place. */
  near: LatLon | null;
  isSearch?: boolean;
}

/** A page as this viewer may see it, in the order in which it is dealt. */
export interface VisibleFeedPage {
  events: Event[];
  /** Left out for the viewer's age. */
  hidden: Event[];
  hasMore: boolean;
  /** When it was asked for; one out of the cache was earlier. */
  askedAt?: number;
}

export interface FeedListState extends FeedListRequest, TimeOrderedEvents {
  /** The page to ask for next; 0 while only the last visit's list is there. */
  next: number;
  /** The day from which its pages are counted. */
  since?: string;
  hasMore: boolean;
  /** Grows with every list that was read from its start. */
  turn: number;
  /** When the last visit read it; missing once it is read anew, and while it is as good as new. */
  knownAt?: number;
  /** Came in since the list was read. */
  late: string[];
  hidden: Event[];
}

export function feedViewKey({ mode, category, range }: FeedFilter, query: string) {
  return JSON.stringify([mode, category, range, query]);
}

export const INITIAL_VIEW_KEY = feedViewKey(INITIAL_FILTER, '');
export const NO_EVENTS: Event[] = [];

/** The list that the feed opens with, before any of it is there. */
export function initialFeedList(userId: string | null): FeedListState {
  const { mode, range } = INITIAL_FILTER;
  const empty = { events: NO_EVENTS, hidden: NO_EVENTS, late: [], next: 0, turn: 0, hasMore: true };
  return { view: INITIAL_VIEW_KEY, mode, userId, days: range, near: viewerLocation.now(), ...empty };
}

/** The same with its first page, when that arrived before the feed was drawn. */
export function prefetchedFeedList(userId: string | null): FeedListState {
  const opening = initialFeedList(userId);
  const { mode, near } = opening;
  const page = QueryCache.get<FeedPage>(
    feedPageKey({ mode, userId, userLat: near?.lat, userLon: near?.lon }),
  );
  if (!page?.events.length) return opening;
  const { hasMore } = page;
  const events = filterVisibleEvents(userId, page.events);
  return {
    ...opening,
    ...addPageByTime(opening, { events, hasMore, near }, new Date()),
    hidden: page.events.filter((event) => !events.includes(event)),
    next: 1,
    hasMore,
  };
}

/** The list of the last visit stands in until the first page arrives. */
export function withCachedFeed(
  before: FeedListState,
  cachedFeed: CachedFeed,
  userId: string | null,
): FeedListState {
  if (before.events.length || before.next) return before;
  return { ...initialFeedList(userId), ...cachedFeed, hasMore: false };
}

/** A page of it was read. */
export const hasLoadedPage = ({ next, turn: revision }: FeedListState) => next > 0 || revision > 0;

/** Reorders a list that is loaded whole, when the viewer's place becomes known after it. */
export function withViewerLocation(before: FeedListState, near: LatLon): FeedListState {
  const { events, heldBack = NO_EVENTS, hasMore, days } = before;
  const page = { events: [...events, ...heldBack], hasMore, days, near };
  return {
    ...before,
    ...addPageByTime({ events: NO_EVENTS }, page, new Date()),
    near,
    turn: before.turn + 1,
  };
}

export function withoutEvent(before: FeedListState, id: string): FeedListState {
  const withoutId = (events: Event[]) => events.filter((event) => event.id !== id);
  return { ...before, events: withoutId(before.events), heldBack: withoutId(before.heldBack ?? NO_EVENTS) };
}

/** What ended in the phone's sleep leaves the list also without signal, unless nothing else is known. */
export function withoutPastEvents(before: FeedListState, now: Date): FeedListState {
  const events = before.events.filter((event) => !isOver(event, now));
  const isShorter = before.mode === 'upcoming' && events.length > 0 && events.length < before.events.length;
  return isShorter ? { ...before, events } : before;
}

/** To its place in the order of time; behind all that is loaded it comes with its own page. */
function insertEventByTime({ hasMore, days, near, isSearch }: FeedListState, list: Event[], event: Event) {
  const next = insertPostedEvent(list, event, { days, near, isSearch }, new Date());
  return hasMore && next.at(-1) === event ? list : next;
}

/** One's own stand in front, wherever their day is. */
export function withPostedEvent(before: FeedListState, event: Event, isOwn: boolean): FeedListState {
  const { events, late: insertedIds, mode } = before;
  const isByTime = mode === 'upcoming' && !isOwn;
  return {
    ...before,
    late: [...insertedIds, event.id],
    events: isByTime
      ? insertEventByTime(before, events, event)
      : insertPostedEvent(
          isOwn ? withoutEvent(before, event.id).events : events,
          event,
          undefined,
          new Date(),
        ),
  };
}

/** What was put to another time goes there, where the list is in the order of time. */
export function withMovedEvent(before: FeedListState, event: Event): FeedListState {
  if (before.mode !== 'upcoming' || !before.events.some(({ id }) => id === event.id)) return before;
  const remaining = withoutEvent(before, event.id);
  return { ...remaining, events: insertEventByTime(before, remaining.events, event) };
}

/** A further page goes behind what is there. */
export function withNextPage(
  before: FeedListState,
  page: VisibleFeedPage,
  request: FeedListRequest,
): FeedListState {
  const { events, hasMore } = page;
  return {
    ...before,
    ...request,
    ...(request.mode === 'upcoming'
      ? addPageByTime(before, { ...request, events, hasMore }, new Date())
      : { events: appendNewEvents(before.events, events) }),
    next: before.next + 1,
    hasMore,
    hidden: appendNewEvents(before.hidden, page.hidden),
  };
}

interface FirstPageOptions {
  /** Posted just now: the page may not know of them. */
  own: Event[];
  others: Event[];
  /** Nobody asked for another list: what is shown keeps its place. */
  keepsPlace: boolean;
}

/** An equal list stays the same object: nothing is drawn again. */
const reuseIfEqual = (before: Event[], next: Event[]) =>
  next.length === before.length && next.every((event, index) => event === before[index]) ? before : next;

/** The list read from its start. */
export function withFirstPage(
  before: FeedListState,
  page: VisibleFeedPage,
  request: FeedListRequest,
  start: FirstPageOptions,
): FeedListState {
  const { events, hidden, hasMore, askedAt } = page;
  const next = {
    ...before,
    ...request,
    events,
    hidden,
    hasMore,
    next: 1,
    since: localDay(askedAt || Date.now()),
    turn: before.turn + 1,
    late: [],
    knownAt: undefined,
  };
  const read =
    request.mode === 'upcoming' ? mergeTimeOrdered(before, next, start) : mergeShuffled(before, next, start);
  return { ...read, events: reuseIfEqual(before.events, read.events) };
}

function mergeTimeOrdered(
  before: FeedListState,
  read: FeedListState,
  { own: ownPosts, others: otherPosts, keepsPlace }: FirstPageOptions,
): FeedListState {
  // What was loaded further on stays behind the first page, unless the viewer's place has another order.
  const isLonger = keepsPlace && before.next > 1 && isEqual(before.near, read.near);
  const { next, since, hasMore } = isLonger ? before : read;
  const page = appendNewEvents(read.events, otherPosts);
  const events = next > 1 ? [...page, ...eventsBehindPage(before, page, read)] : page;
  return {
    ...read,
    ...addPageByTime({ events: ownPosts }, { ...read, events, hasMore }, new Date()),
    next,
    since,
    hasMore,
  };
}

function mergeShuffled(
  before: FeedListState,
  read: FeedListState,
  { own: ownPosts, others: otherPosts, keepsPlace }: FirstPageOptions,
): FeedListState {
  const events = appendNewEvents([...ownPosts, ...otherPosts], read.events);
  if (!keepsPlace || !before.events.length) return { ...read, events, heldBack: [] };
  const isWhole = before.next <= 1;
  const { next, hasMore } = isWhole ? read : before;
  return {
    ...read,
    events: refreshInPlace(before.events, events, isWhole, before.next === 0),
    next,
    hasMore,
  };
}
