import { isWithinKm, type LatLon } from '../../../core/geo';
import { addDays, eventEnd, eventStart, instantAt, localDay } from '../../../core/time/time';
import type { Event } from '../../records';
import { canLeadList, isLongEvent, isOver, lastDayOf } from '../eventHours';

/** Inclusive range of days, "YYYY-MM-DD". */
export interface DayRange {
  from?: string | null;
  to?: string | null;
}

/**
 * Returns whether the event takes place within the range. A night also counts for the next day while it is
 * still running.
 */
export function isInDayRange(event: Event, { from, to }: DayRange, now: Date) {
  const day = event.event_date?.slice(0, 10);
  if (!day) return true;
  const end = eventEnd(event);
  const isOn = day < localDay(now) && !!end && end > now;
  const days = [lastDayOf(event) ?? day, isOn ? localDay(now) : day];
  return (!from || days.some((last) => last >= from)) && (!to || day <= to);
}

/** Options for sorting events by day. */
export interface DayOrderOptions {
  /** The selected days; by default from today. */
  days?: DayRange | null;
  /** Events near this location come first on each day. */
  near?: LatLon | null;
  /**
   * True for searches, which list unconfirmed events of new accounts last, because they may be copies of real
   * events.
   */
  isSearch?: boolean;
}

/** Number of days whose nearby events come before all others. */
const NEAR_DAYS = 30;
/** Prefixes that sort before and after every date. */
const SORTS_FIRST = ' ';
const SORTS_LAST = '~';

const laterDay = (...days: string[]) => days.sort()[1];

const firstListedDay = (days: DayRange | null | undefined, now: Date) =>
  laterDay(days?.from ?? '', localDay(now));

/** Returns the day on which the list shows the event: the first one, if the event began earlier. */
const listedDayOf = ({ event_date }: Event, { days }: DayOrderOptions, now: Date) =>
  laterDay(event_date ?? '', firstListedDay(days, now));

const isInFirstDays = (event: Event, { days }: DayOrderOptions, now: Date) =>
  !!event.event_date && event.event_date.slice(0, 10) < addDays(firstListedDay(days, now), NEAR_DAYS);

/**
 * Marks the distant events among the nearby ones at the start of a page. The database lists them there
 * because the viewer or friends go. After them, the page starts again with the first day.
 */
export function markFriendsEvents(events: Event[], order: DayOrderOptions, now: Date): Event[] {
  const { near } = order;
  if (!near) return events;
  const days = events.map((event) => listedDayOf(event, order, now));
  const last = events.findLastIndex(
    (event, index) =>
      isInFirstDays(event, order, now) && (isWithinKm(near, event) || days[index] > days[index + 1]),
  );
  return events.map((event, index) =>
    index <= last && !isWithinKm(near, event) ? { ...event, _isOfFriends: true } : event,
  );
}

/**
 * Sort key: day, then rank within the day (distant events and unconfirmed ones of new accounts last), then
 * start time.
 */
type SortKey = readonly [day: string, behind: number, at: number];

const compareSortKeys = (a: SortKey, b: SortKey) =>
  a[0] < b[0] ? -1 : a[0] > b[0] ? 1 : a[1] - b[1] || a[2] - b[2];

/** Returns the prefix of the event's section. */
function sectionOf(event: Event, order: DayOrderOptions, now: Date) {
  const { isSearch, near } = order;
  if (isSearch && event.stands_last) return SORTS_LAST;
  return near && isInFirstDays(event, order, now) && (event._isOfFriends || isWithinKm(near, event))
    ? SORTS_FIRST
    : '';
}

const endOfFirstDay = ({ days }: DayOrderOptions, now: Date) =>
  instantAt(firstListedDay(days, now), '24:00')!.getTime();

/** Returns the sort key that the backend uses: `upcoming_by_day`, or for searches the date. */
function serverSortKey(event: Event, order: DayOrderOptions, now: Date): SortKey {
  const { isSearch, near } = order;
  const date = event.event_date ?? '';
  const day = isSearch ? date : listedDayOf(event, order, now);
  return [
    sectionOf(event, order, now) + day,
    Number(!!event.stands_last) * 2 + Number(!!near && !isWithinKm(near, event)),
    day > date && isLongEvent(event) ? endOfFirstDay(order, now) : (eventStart(event)?.getTime() ?? 0),
  ];
}

function sortKeyOf(event: Event, order: DayOrderOptions, now: Date): SortKey {
  const first = sectionOf(event, order, now) + firstListedDay(order.days, now);
  const [day, rank, start] = serverSortKey(event, order, now);
  if (start > now.getTime()) return [laterDay(day, first), rank, start];
  // Exhibitions that last for weeks would head the list every evening, so they rank behind tonight's events.
  return [first, rank, canLeadList(event, now) ? start : endOfFirstDay(order, now)];
}

const MAX_EVENTS_PER_HOST = 5;
/** Higher than all ranks of `serverSortKey`. */
const HOST_OVERFLOW_RANK = 4;

/**
 * Sorts events by time, with at most five per host and day before the others. A shop with fifty offers would
 * otherwise fill the first page.
 */
function sortWithKeys(events: Event[], order: DayOrderOptions, now: Date) {
  const counts = new Map<string, number>();
  const compareBySortKey = (a: { place: SortKey }, b: { place: SortKey }) =>
    compareSortKeys(a.place, b.place);
  return events
    .filter((event) => !isOver(event, now))
    .map((event) => ({ event, place: sortKeyOf(event, order, now) }))
    .sort(compareBySortKey)
    .map(({ event, place: sortKey }) => {
      const [day, rank, at] = sortKey;
      const host = `${day} ${event.author_id ?? event.id}`;
      const count = (counts.get(host) ?? 0) + 1;
      counts.set(host, count);
      return {
        event,
        place: count > MAX_EVENTS_PER_HOST ? ([day, rank + HOST_OVERFLOW_RANK, at] as const) : sortKey,
      };
    })
    .sort(compareBySortKey);
}

/** Returns running and upcoming events in order. Past events are always removed. */
export const sortUpcomingEvents = (events: Event[], order: DayOrderOptions = {}, now = new Date()): Event[] =>
  sortWithKeys(events, order, now).map(({ event }) => event);

const lastSortKey = (events: Event[], order: DayOrderOptions, now: Date) =>
  events
    .map((event) => serverSortKey(event, order, now))
    .reduce((last, sortKey) => (compareSortKeys(sortKey, last) > 0 ? sortKey : last), ['', 0, 0]);

/**
 * Returns the sorted events up to the end of the loaded pages. Later ones could still move when the next page
 * arrives.
 */
export function eventsInFinalOrder(events: Event[], order: DayOrderOptions = {}, now = new Date()): Event[] {
  const [day, rank, at] = lastSortKey(events, order, now);
  const first = (day.match(/^[ ~]/)?.[0] ?? '') + firstListedDay(order.days, now);
  const end: SortKey = day < first ? [first, 0, at] : [day, rank, at];
  return sortWithKeys(events, order, now).flatMap(({ event, place: sortKey }) =>
    compareSortKeys(sortKey, end) <= 0 ? event : [],
  );
}

/** Returns the events that come after the given page. */
export function eventsAfterPage(
  events: Event[],
  page: Event[],
  order: DayOrderOptions = {},
  now = new Date(),
): Event[] {
  const last = lastSortKey(page, order, now);
  return events.filter((event) => compareSortKeys(serverSortKey(event, order, now), last) > 0);
}

const compareByDay = (a: Event, b: Event) => {
  const [first, second] = [a.event_date ?? '', b.event_date ?? ''];
  return first < second ? -1 : first > second ? 1 : 0;
};

export const sortLatestFirst = (events: Event[]) => [...events].sort((a, b) => compareByDay(b, a));
