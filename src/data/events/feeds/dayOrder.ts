import { isAround, type Spot } from '../../../core/geo';
import { addDays, dateAt, eventEnd, eventStart, localDay } from '../../../core/time/time';
import type { Event } from '../../records';
import { isOver, lastDay, mayLead } from '../eventHours';

/** "YYYY-MM-DD", both included. */
export interface Days {
  from?: string | null;
  to?: string | null;
}

/** One of its days is among these; a night belongs to the day after too, while it still runs. */
export function isInDays(event: Event, { from, to }: Days, now: Date) {
  const day = event.event_date?.slice(0, 10);
  if (!day) return true;
  const end = eventEnd(event);
  const isOn = day < localDay(now) && !!end && end > now;
  const days = [lastDay(event) ?? day, isOn ? localDay(now) : day];
  return (!from || days.some((last) => last >= from)) && (!to || day <= to);
}

/** How a list by day was asked for. */
export interface ByDay {
  /** The chosen days; without them it begins today. */
  days?: Days | null;
  /** Each day begins with what lies around this place. */
  near?: Spot | null;
  /** A new account's copy of what somebody looks for stands behind the event itself, on whatever day it is. */
  isSearch?: boolean;
}

/** Days from today whose nearby events come before all others. */
const NEAR_DAYS = 7;
/** Sorts before and behind every day. */
const FIRST = ' ';
const LAST = '~';

const isThisWeek = ({ event_date }: Event, now: Date) =>
  !!event_date && event_date.slice(0, 10) < addDays(localDay(now), NEAR_DAYS);

/**
 * Marks the distant events among the nearby ones at the start of a page: the database puts them there because the viewer
 * or friends go.
 */
export function markFriendsEvents(events: Event[], near: Spot | null | undefined, now: Date): Event[] {
  if (!near) return events;
  const last = events.findLastIndex((event) => isThisWeek(event, now) && isAround(near, event));
  return events.map((event, index) =>
    index < last && !isAround(near, event) ? { ...event, _isOfFriends: true } : event,
  );
}

/**
 * Where an event stands in such a list: by its day, with what lies far off behind the rest, new accounts' events that
 * nobody else has answered behind these, and by its hour.
 */
type Standing = readonly [day: string, behind: number, at: number];

const compare = (a: Standing, b: Standing) =>
  a[0] < b[0] ? -1 : a[0] > b[0] ? 1 : a[1] - b[1] || a[2] - b[2];

const firstDay = (days: Days | null | undefined, now: Date) => {
  const today = localDay(now);
  return days?.from && days.from > today ? days.from : today;
};

/** Which part of the list it belongs to. */
function partOf(event: Event, { isSearch, near }: ByDay, now: Date) {
  if (isSearch && event.stands_last) return LAST;
  return near && isThisWeek(event, now) && (event._isOfFriends || isAround(near, event)) ? FIRST : '';
}

/** As the backend orders them. */
const listed = (event: Event, order: ByDay, now: Date): Standing => [
  partOf(event, order, now) + (event.event_date ?? ''),
  Number(!!event.stands_last) * 2 +
    Number(!!order.near && !event._isOfFriends && !isAround(order.near, event)),
  eventStart(event)?.getTime() ?? 0,
];

const laterOf = (...days: string[]) => days.sort()[1];

function standing(event: Event, order: ByDay, now: Date): Standing {
  const first = partOf(event, order, now) + firstDay(order.days, now);
  const [day, behind, start] = listed(event, order, now);
  if (start > now.getTime()) return [laterOf(day, first), behind, start];
  // An exhibition of weeks would lead the list every evening: it stands behind the first one.
  return [first, behind, mayLead(event, now) ? start : dateAt(firstDay(order.days, now), '24:00')!.getTime()];
}

const MOST_OF_HOST = 5;
/** Behind all that `listed` knows. */
const CROWD = 4;

/**
 * The order of time. Of one host five events stand in it a day, and more behind the others of that day: a shop that
 * enters fifty offers would be all that the app opens with.
 */
function placesOf(events: Event[], order: ByDay, now: Date) {
  const counts = new Map<string, number>();
  const inTurn = (one: { place: Standing }, other: { place: Standing }) => compare(one.place, other.place);
  return events
    .filter((event) => !isOver(event, now))
    .map((event) => ({ event, place: standing(event, order, now) }))
    .sort(inTurn)
    .map(({ event, place }) => {
      const [day, behind, at] = place;
      const host = `${day} ${event.author_id ?? event.id}`;
      const count = (counts.get(host) ?? 0) + 1;
      counts.set(host, count);
      return { event, place: count > MOST_OF_HOST ? ([day, behind + CROWD, at] as const) : place };
    })
    .sort(inTurn);
}

/** What runs, and then by start. What is over is none of it, whatever days were chosen. */
export const upcomingEvents = (events: Event[], order: ByDay = {}, now = new Date()): Event[] =>
  placesOf(events, order, now).map(({ event }) => event);

const lastListed = (events: Event[], order: ByDay, now: Date) =>
  events
    .map((event) => listed(event, order, now))
    .reduce((last, one) => (compare(one, last) > 0 ? one : last), ['', 0, 0]);

/** The same while more is to come, without what will stand behind that. */
export function placedEvents(events: Event[], order: ByDay = {}, now = new Date()): Event[] {
  const [day, behind, at] = lastListed(events, order, now);
  const first = (day.match(/^[ ~]/)?.[0] ?? '') + firstDay(order.days, now);
  const end: Standing = day < first ? [first, 0, at] : [day, behind, at];
  return placesOf(events, order, now).flatMap(({ event, place }) => (compare(place, end) <= 0 ? event : []));
}

/** Those that a page did not reach yet. */
export function eventsBehind(events: Event[], page: Event[], order: ByDay = {}, now = new Date()): Event[] {
  const last = lastListed(page, order, now);
  return events.filter((event) => compare(listed(event, order, now), last) > 0);
}

const byDay = (a: Event, b: Event) => {
  const [first, second] = [a.event_date ?? '', b.event_date ?? ''];
  return first < second ? -1 : first > second ? 1 : 0;
};

export const latestFirst = (events: Event[]) => [...events].sort((a, b) => byDay(b, a));
