import type { Spot } from '../../core/geo';
import { isSame } from '../../core/isSame';
import { localDay } from '../../core/time/time';
import { isOver } from '../../data/events/eventHours';
import { type FeedPage, pageKey } from '../../data/events/feeds/feedPage';
import type { LastVisit } from '../../data/events/keptEvents';
import { QueryCache } from '../../data/kit/queryCache';
import type { Event } from '../../data/records';
import { viewerPlace } from '../../device/place/viewerPlace';
import { type FeedFilter, OPENING_FILTER } from '../filter';
import { appendPage, insertPosted, renewInPlace } from '../order';
import { visibleTo } from '../viewer';
import { addByTime, type ByTime, behindPage } from './byTime';

/** What a list is asked with; one of another mode or person is never shown. */
export interface Asked {
  view: string;
  mode: FeedFilter['mode'];
  userId: string | null;
  days: FeedFilter['range'];
  /** Each day begins with what lies around this place. */
  near: Spot | null;
  isSearch?: boolean;
}

/** A page as this viewer may see it, in the order in which it is dealt. */
export interface SeenPage {
  events: Event[];
  /** Left out for the viewer's age. */
  hidden: Event[];
  hasMore: boolean;
  /** When it was asked for; one out of the cache was earlier. */
  askedAt?: number;
}

export interface Loaded extends Asked, ByTime {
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

export function viewOf({ mode, category, range }: FeedFilter, query: string) {
  return JSON.stringify([mode, category, range, query]);
}

export const OPENING_VIEW = viewOf(OPENING_FILTER, '');
export const NONE: Event[] = [];

/** The list that the feed opens with, before any of it is there. */
export function openingList(userId: string | null): Loaded {
  const { mode, range } = OPENING_FILTER;
  const empty = { events: NONE, hidden: NONE, late: [], next: 0, turn: 0, hasMore: true };
  return { view: OPENING_VIEW, mode, userId, days: range, near: viewerPlace.now(), ...empty };
}

/** The same with its first page, when that arrived before the feed was drawn. */
export function arrivedList(userId: string | null): Loaded {
  const opening = openingList(userId);
  const { mode, near } = opening;
  const page = QueryCache.get<FeedPage>(pageKey({ mode, userId, userLat: near?.lat, userLon: near?.lon }));
  if (!page?.events.length) return opening;
  const { hasMore } = page;
  const events = visibleTo(userId, page.events);
  return {
    ...opening,
    ...addByTime(opening, { events, hasMore, near }, new Date()),
    hidden: page.events.filter((event) => !events.includes(event)),
    next: 1,
    hasMore,
  };
}

/** The list of the last visit stands in until the first page arrives. */
export function withLastVisit(before: Loaded, found: LastVisit, userId: string | null): Loaded {
  if (before.events.length || before.next) return before;
  return { ...openingList(userId), ...found, hasMore: false };
}

/** A page of it was read. */
export const isRead = ({ next, turn }: Loaded) => next > 0 || turn > 0;

/** Reorders a list that is loaded whole, when the viewer's place becomes known after it. */
export function withPlace(before: Loaded, near: Spot): Loaded {
  const { events, waiting = NONE, hasMore, days } = before;
  const page = { events: [...events, ...waiting], hasMore, days, near };
  return { ...before, ...addByTime({ events: NONE }, page, new Date()), near, turn: before.turn + 1 };
}

export function without(before: Loaded, id: string): Loaded {
  const others = (events: Event[]) => events.filter((event) => event.id !== id);
  return { ...before, events: others(before.events), waiting: others(before.waiting ?? NONE) };
}

/** What ended in the phone's sleep leaves the list also without signal, unless nothing else is known. */
export function withoutOver(before: Loaded, now: Date): Loaded {
  const events = before.events.filter((event) => !isOver(event, now));
  const isShorter = before.mode === 'upcoming' && events.length > 0 && events.length < before.events.length;
  return isShorter ? { ...before, events } : before;
}

/** To its place in the order of time; behind all that is loaded it comes with its own page. */
function insertByTime({ hasMore, days, near, isSearch }: Loaded, list: Event[], event: Event) {
  const next = insertPosted(list, event, { days, near, isSearch }, new Date());
  return hasMore && next.at(-1) === event ? list : next;
}

/** One's own stand in front, wherever their day is. */
export function withPosted(before: Loaded, event: Event, isOwn: boolean): Loaded {
  const { events, late, mode } = before;
  const isByTime = mode === 'upcoming' && !isOwn;
  return {
    ...before,
    late: [...late, event.id],
    events: isByTime
      ? insertByTime(before, events, event)
      : insertPosted(isOwn ? without(before, event.id).events : events, event, undefined, new Date()),
  };
}

/** What was put to another time goes there, where the list is in the order of time. */
export function withMoved(before: Loaded, event: Event): Loaded {
  if (before.mode !== 'upcoming' || !before.events.some(({ id }) => id === event.id)) return before;
  const others = without(before, event.id);
  return { ...others, events: insertByTime(before, others.events, event) };
}

/** A further page goes behind what is there. */
export function withNextPage(before: Loaded, page: SeenPage, asked: Asked): Loaded {
  const { events, hasMore } = page;
  return {
    ...before,
    ...asked,
    ...(asked.mode === 'upcoming'
      ? addByTime(before, { ...asked, events, hasMore }, new Date())
      : { events: appendPage(before.events, events) }),
    next: before.next + 1,
    hasMore,
    hidden: appendPage(before.hidden, page.hidden),
  };
}

interface Start {
  /** Posted just now: the page may not know of them. */
  own: Event[];
  others: Event[];
  /** Nobody asked for another list: what is shown keeps its place. */
  keepsPlace: boolean;
}

/** An equal list stays the same object: nothing is drawn again. */
const keepSame = (before: Event[], next: Event[]) =>
  next.length === before.length && next.every((event, at) => event === before[at]) ? before : next;

/** The list read from its start. */
export function withFirstPage(before: Loaded, page: SeenPage, asked: Asked, start: Start): Loaded {
  const { events, hidden, hasMore, askedAt } = page;
  const next = {
    ...before,
    ...asked,
    events,
    hidden,
    hasMore,
    next: 1,
    since: localDay(askedAt || Date.now()),
    turn: before.turn + 1,
    late: [],
    knownAt: undefined,
  };
  const read = asked.mode === 'upcoming' ? startByTime(before, next, start) : startDealt(before, next, start);
  return { ...read, events: keepSame(before.events, read.events) };
}

function startByTime(before: Loaded, read: Loaded, { own, others, keepsPlace }: Start): Loaded {
  // What was loaded further on stays behind the first page, unless the viewer's place has another order.
  const isLonger = keepsPlace && before.next > 1 && isSame(before.near, read.near);
  const { next, since, hasMore } = isLonger ? before : read;
  const page = appendPage(read.events, others);
  const events = next > 1 ? [...page, ...behindPage(before, page, read)] : page;
  return {
    ...read,
    ...addByTime({ events: own }, { ...read, events, hasMore }, new Date()),
    next,
    since,
    hasMore,
  };
}

function startDealt(before: Loaded, read: Loaded, { own, others, keepsPlace }: Start): Loaded {
  const events = appendPage([...own, ...others], read.events);
  if (!keepsPlace || !before.events.length) return { ...read, events, waiting: [] };
  const isWhole = before.next <= 1;
  const { next, hasMore } = isWhole ? read : before;
  return { ...read, events: renewInPlace(before.events, events, isWhole, before.next === 0), next, hasMore };
}
