import { isAround, type Spot } from '../../core/geo';
import { grouped } from '../../core/text/grouped';
import { longDate, MONTHS, WEEKDAYS } from '../../core/time/dates';
import { addDays, calendarDate, calendarDay, DAY, weekdayOf } from '../../core/time/time';
import { isOver, LONGEST_DAYS } from '../../data/events/eventHours';
import type { DayOfEvents } from '../../data/events/feeds/calendarManager';
import { categoriesOfFilter, isInCategory } from '../../data/events/feeds/categoryFilters';
import type { Wanted } from '../../data/events/feeds/eventQuery';
import type { Event } from '../../data/records';
import { eventPrice } from '../../eventkit/tiers';
import { type Month, monthOf } from '../../ui/pickers/month';

const AROUND = 10;
/** What ends earlier belongs to the night before. */
const DAWN = '06:00';

export const LINEUP_FILTERS = [
  { key: 'all', label: 'All Zuzez' },
  { key: 'my_rsvps', label: '⚡ Locked In' },
  { key: 'free', label: '🎫 Free' },
] as const;

export interface LineupFilter {
  which: (typeof LINEUP_FILTERS)[number]['key'];
  /** A feed filter's key; "all" narrows nothing. */
  category: string;
}

const daysFrom = (first: string, count: number) =>
  Array.from({ length: count }, (_, at) => addDays(first, at));

export const monthOfDay = (day: string): Month => monthOf(calendarDate(day)!);
export const firstDay = ({ year, month }: Month) => calendarDay(new Date(year, month, 1));
export const lastDay = ({ year, month }: Month) => calendarDay(new Date(year, month + 1, 0));
export const isInMonth = (day: string, month: Month) => day.slice(0, 8) === firstDay(month).slice(0, 8);

/** The days in a row above the list: ten before and after today, and of another month all of its own. */
export const daysInSight = (month: Month, today: string) =>
  isInMonth(today, month)
    ? daysFrom(addDays(today, -AROUND), 2 * AROUND + 1)
    : daysFrom(firstDay(month), dayNumber(lastDay(month)));

export const weekday = (day: string) => WEEKDAYS[weekdayOf(day)];
export const monthName = (day: string) => MONTHS[Number(day.slice(5, 7)) - 1];
export const dayNumber = (day: string) => Number(day.slice(8));

/** "Friday, 18 December, today, has events" */
export const dayLabel = (day: string, isToday: boolean, hasEvents: boolean) =>
  [longDate(day), isToday && 'today', hasEvents && 'has events'].filter(Boolean).join(', ');

export const countOf = (total: number) => `${grouped(total)} ${total === 1 ? 'yolv' : 'yolvs'}`;

export const isFree = (event: Parameters<typeof eventPrice>[0]) => eventPrice(event, String) === 'FREE';

/** The same for a search: the best of all that match may be none of these. */
export const wantedBy = ({ which, category }: LineupFilter): Wanted => {
  const kinds = categoriesOfFilter(category);
  return {
    kinds: kinds && [...kinds],
    freeOnly: which === 'free',
    whose: which === 'my_rsvps' ? 'answered' : undefined,
  };
};

/** Whether an event is listed; which are the viewer's own is known from their ids. */
export const isListed = (event: Event, { which, category }: LineupFilter, ownIds: ReadonlySet<string>) =>
  isInCategory(event, category) &&
  (which !== 'free' || isFree(event)) &&
  (which !== 'my_rsvps' || ownIds.has(event.id));

/**
 * Returns the sort key of an event in a list that begins with the day `from`, in the backend's order (`events_by_time`):
 * events that were over at that moment last, each day's events around the viewer first, events of earlier days behind.
 */
export function placeOf(event: Event, at: Date, from: string, near: Spot | null = null) {
  const hasBegunBefore = !!event.event_date && event.event_date < from;
  const daysOn = hasBegunBefore ? dayNumberOf(from) - dayNumberOf(event.event_date!) : 0;
  return [
    Number(isOver(event, at)),
    hasBegunBefore ? from : event.event_date,
    Number(!near || !isAround(near, event)),
    String(daysOn).padStart(5, '0'),
    Number(!!event.stands_last),
    Number(!!event.stands_behind),
    event.event_time || '20:00',
    event.id,
  ].join(' ');
}
const dayNumberOf = (day: string) => Date.parse(day) / DAY;

export const inOrder = (events: Event[], at: Date, from: string) =>
  events
    .map((event) => ({ event, place: placeOf(event, at, from) }))
    .sort((a, b) => (a.place < b.place ? -1 : 1))
    .map(({ event }) => event);

/** The days on whose lists an event stands: a festival on each of its own, a night on the one on which it began. */
export function daysOf({
  event_date,
  end_date,
  end_time,
}: Pick<Event, 'event_date' | 'end_date' | 'end_time'>) {
  if (!event_date) return [];
  const last = end_date && end_time && end_time <= DAWN ? addDays(end_date, -1) : end_date;
  const days = [event_date];
  while (last && days.at(-1)! < last && days.length < LONGEST_DAYS)
    days.push(addDays(event_date, days.length));
  return days;
}

/** The days' numbers with one event more, or one less. */
export const countedIn = (days: DayOfEvents[], event: Event, by: 1 | -1) =>
  daysOf(event).reduce((all, day) => countedOn(day, all, event, by), days);

function countedOn(day: string, days: DayOfEvents[], event: Event, by: 1 | -1): DayOfEvents[] {
  const first = day === event.event_date ? by : 0;
  const now = days.find((one) => one.day === day) ?? {
    day,
    total: 0,
    begun: 0,
    going: 0,
    categories: [],
    has_free: false,
  };
  const next = {
    ...now,
    total: Math.max(0, now.total + by),
    begun: Math.max(0, now.begun + first),
    going: Math.max(0, now.going + first * (event.going || 0)),
    categories: by > 0 && event.category ? [...new Set([...now.categories, event.category])] : now.categories,
    has_free: now.has_free || (by > 0 && isFree(event)),
  };
  return [...days.filter((one) => one.day !== day), ...(next.total ? [next] : [])];
}

/** A month in four numbers. */
export const monthFigures = (days: DayOfEvents[]) => ({
  total: days.reduce((sum, { begun }) => sum + begun, 0),
  going: days.reduce((sum, { going }) => sum + going, 0),
  categories: new Set(days.flatMap(({ categories }) => categories)).size,
  hasFree: days.some(({ has_free }) => has_free),
});
