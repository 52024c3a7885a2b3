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

/** Parameters with which a list was requested. Lists for another mode or user are never shown. */
export interface FeedListRequest {
  view: string;
  mode: FeedFilter['mode'];
  userId: string | null;
  days: FeedFilter['range'];
  /** Events near this location come first on each day. */
  near: LatLon | null;
  isSearch?: boolean;
}

/** Page of events that the viewer may see, in display order. */
export interface VisibleFeedPage {
  events: Event[];
  /** Events hidden because of the viewer's age. */
  hidden: Event[];
  hasMore: boolean;
  /** Time of the request; earlier if the page comes from the cache. */
  askedAt?: number;
}

export interface FeedListState extends FeedListRequest, TimeOrderedEvents {
  /** Index of the next page; 0 if only the cached list is available. */
  next: number;
  /** Local date on which the first page was requested. Later pages must use the same start date. */
  since?: string;
  hasMore: boolean;
  /** Incremented each time the list is refetched from the start. */
  revision: number;
  /** When the cached list was loaded. Undefined for current lists and for a cache that is still fresh. */
  knownAt?: number;
  /** Ids of events that were inserted after the list was loaded. */
  insertedIds: string[];
  /** Ids of the events that further pages added. */
  laterIds: ReadonlySet<string>;
  hidden: Event[];
}

export function feedViewKey({ mode, category, range }: FeedFilter, query: string) {
  return JSON.stringify([mode, category, range, query]);
}

export const INITIAL_VIEW_KEY = feedViewKey(INITIAL_FILTER, '');
export const NO_EVENTS: Event[] = [];
const NO_IDS: ReadonlySet<string> = new Set();

/** Returns the empty initial list. */
export function initialFeedList(userId: string | null): FeedListState {
  const { mode, range } = INITIAL_FILTER;
  const empty = {
    events: NO_EVENTS,
    hidden: NO_EVENTS,
    insertedIds: [],
    laterIds: NO_IDS,
    next: 0,
    revision: 0,
    hasMore: true,
  };
  return { view: INITIAL_VIEW_KEY, mode, userId, days: range, near: viewerLocation.now(), ...empty };
}

/** Returns the initial list with its first page, if that was prefetched. */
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

/** Shows the cached list until the first page has loaded. */
export function withCachedFeed(
  before: FeedListState,
  cachedFeed: CachedFeed,
  userId: string | null,
): FeedListState {
  if (before.events.length || before.next) return before;
  return { ...initialFeedList(userId), ...cachedFeed, hasMore: false };
}

/** Returns whether at least one page has loaded. */
export const hasLoadedPage = ({ next, revision }: FeedListState) => next > 0 || revision > 0;

/** Sorts a completely loaded list again when the viewer's location becomes known. */
export function withViewerLocation(before: FeedListState, near: LatLon): FeedListState {
  const { events, heldBack = NO_EVENTS, hasMore, days } = before;
  const page = { events: [...events, ...heldBack], hasMore, days, near };
  return {
    ...before,
    ...addPageByTime({ events: NO_EVENTS }, page, new Date()),
    near,
    revision: before.revision + 1,
  };
}

export function withoutEvent(before: FeedListState, id: string): FeedListState {
  const withoutId = (events: Event[]) => events.filter((event) => event.id !== id);
  return { ...before, events: withoutId(before.events), heldBack: withoutId(before.heldBack ?? NO_EVENTS) };
}

/**
 * Removes past events, as after a night with the app in the background. Keeps them if nothing else is left.
 */
export function withoutPastEvents(before: FeedListState, now: Date): FeedListState {
  const events = before.events.filter((event) => !isOver(event, now));
  const hasPastEvents =
    before.mode === 'upcoming' && events.length > 0 && events.length < before.events.length;
  return hasPastEvents ? { ...before, events } : before;
}

/**
 * Inserts an event by its time. Events after the last loaded one are omitted, as they come with a later page.
 */
function insertEventByTime({ hasMore, days, near, isSearch }: FeedListState, list: Event[], event: Event) {
  const next = insertPostedEvent(list, event, { days, near, isSearch }, new Date());
  return hasMore && next.at(-1) === event ? list : next;
}

/** Adds a posted event. The user's own come first, regardless of their date. */
export function withPostedEvent(before: FeedListState, event: Event, isOwn: boolean): FeedListState {
  const { events, insertedIds, mode } = before;
  const isSortedByTime = mode === 'upcoming' && !isOwn;
  return {
    ...before,
    insertedIds: [...insertedIds, event.id],
    events: isSortedByTime
      ? insertEventByTime(before, events, event)
      : insertPostedEvent(
          isOwn ? withoutEvent(before, event.id).events : events,
          event,
          undefined,
          new Date(),
        ),
  };
}

/** Moves a rescheduled event to its new position if the list is sorted by time. */
export function withMovedEvent(before: FeedListState, event: Event): FeedListState {
  if (before.mode !== 'upcoming' || !before.events.some(({ id }) => id === event.id)) return before;
  const remaining = withoutEvent(before, event.id);
  return { ...remaining, events: insertEventByTime(before, remaining.events, event) };
}

/** Appends the next page. */
export function withNextPage(
  before: FeedListState,
  page: VisibleFeedPage,
  request: FeedListRequest,
): FeedListState {
  const { events, hasMore } = page;
  const list =
    request.mode === 'upcoming'
      ? addPageByTime(before, { ...request, events, hasMore }, new Date())
      : { events: appendNewEvents(before.events, events) };
  const earlierIds = new Set(before.events.map(({ id }) => id));
  const newIds = list.events.flatMap(({ id }) => (earlierIds.has(id) ? [] : id));
  return {
    ...before,
    ...request,
    ...list,
    laterIds: new Set([...before.laterIds, ...newIds]),
    next: before.next + 1,
    hasMore,
    hidden: appendNewEvents(before.hidden, page.hidden),
  };
}

interface FirstPageOptions {
  /** The user's own recent posts, which the page may not contain yet. */
  own: Event[];
  others: Event[];
  /** True if the list was refetched automatically, so that visible events keep their positions. */
  keepsPlace: boolean;
}

/** Returns the old array if the events are equal, to avoid re-rendering. */
const reuseIfEqual = (before: Event[], next: Event[]) =>
  next.length === before.length && next.every((event, index) => event === before[index]) ? before : next;

/** Replaces or updates the list with a new first page. */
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
    revision: before.revision + 1,
    insertedIds: [],
    knownAt: undefined,
  };
  const read =
    request.mode === 'upcoming' ? mergeTimeOrdered(before, next, start) : mergeShuffled(before, next, start);
  const laterIds = read.next > 1 ? before.laterIds : NO_IDS;
  return { ...read, laterIds, events: reuseIfEqual(before.events, read.events) };
}

function mergeTimeOrdered(
  before: FeedListState,
  read: FeedListState,
  { own: ownPosts, others: otherPosts, keepsPlace }: FirstPageOptions,
): FeedListState {
  // Keep the later pages, unless the viewer's new location changes the order.
  const keepsLaterPages = keepsPlace && before.next > 1 && isEqual(before.near, read.near);
  const { next, since, hasMore } = keepsLaterPages ? before : read;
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
  const isComplete = before.next <= 1;
  const { next, hasMore } = isComplete ? read : before;
  return {
    ...read,
    events: refreshInPlace(before.events, events, isComplete, before.next === 0),
    next,
    hasMore,
  };
}
