import { isWithinKm, type LatLon } from '../../core/geo';
import { groupThousands } from '../../core/text/numbers';
import { longDate, MONTHS, WEEKDAYS } from '../../core/time/dates';
import { addDays, DAY_MS, fromDeviceDate, toDeviceDate, weekdayOf } from '../../core/time/time';
import { isOver, MAX_EVENT_DAYS } from '../../data/events/eventHours';
import type { DaySummary } from '../../data/events/feeds/calendarManager';
import { categoriesOfFilter, isInCategory } from '../../data/events/feeds/categoryFilters';
import type { EventFilter } from '../../data/events/feeds/eventQuery';
import type { Event } from '../../data/records';
import { eventPriceText } from '../../eventkit/tiers';
import { type CalendarMonth, monthOf } from '../../ui/pickers/month';

const DAYS_AROUND_TODAY = 10;
/** Events that end by this time belong to the previous day. */
const NIGHT_END_TIME = '06:00';

export const LINEUP_FILTERS = [
  { key: 'all', label: 'All Zuzez' },
  { key: 'my_rsvps', label: '⚡ Locked In' },
  { key: 'free', label: '🎫 Free' },
] as const;

export interface LineupFilter {
  which: (typeof LINEUP_FILTERS)[number]['key'];
  /** Key of a feed filter; "all" disables it. */
  category: string;
}

const consecutiveDays = (first: string, count: number) =>
  Array.from({ length: count }, (_, index) => addDays(first, index));

export const monthOfDay = (day: string): CalendarMonth => monthOf(toDeviceDate(day)!);
export const firstDayOfMonth = ({ year, month }: CalendarMonth) => fromDeviceDate(new Date(year, month, 1));
export const lastDayOfMonth = ({ year, month }: CalendarMonth) =>
  fromDeviceDate(new Date(year, month + 1, 0));
export const isDayInMonth = (day: string, month: CalendarMonth) =>
  day.slice(0, 8) === firstDayOfMonth(month).slice(0, 8);

/** Returns the days in the row above the list: ten before and after today, or all days of another month. */
export const weekStripDays = (month: CalendarMonth, today: string) =>
  isDayInMonth(today, month)
    ? consecutiveDays(addDays(today, -DAYS_AROUND_TODAY), 2 * DAYS_AROUND_TODAY + 1)
    : consecutiveDays(firstDayOfMonth(month), dayOfMonth(lastDayOfMonth(month)));

export const weekdayNameOf = (day: string) => WEEKDAYS[weekdayOf(day)];
export const monthNameOf = (day: string) => MONTHS[Number(day.slice(5, 7)) - 1];
export const dayOfMonth = (day: string) => Number(day.slice(8));

/** Returns e.g. "Friday, 18 December, today, has events". */
export const dayLabel = (day: string, isToday: boolean, hasEvents: boolean) =>
  [longDate(day), isToday && 'today', hasEvents && 'has events'].filter(Boolean).join(', ');

export const eventCountText = (total: number) => `${groupThousands(total)} ${total === 1 ? 'yolv' : 'yolvs'}`;

export const isFree = (event: Parameters<typeof eventPriceText>[0]) =>
  eventPriceText(event, String) === 'FREE';

/**
 * Returns the filter for search requests. Filtering in the client isn't enough: the best matches could all be
 * filtered out.
 */
export const searchFilterOf = ({ which, category }: LineupFilter): EventFilter => {
  const kinds = categoriesOfFilter(category);
  return {
    kinds: kinds && [...kinds],
    freeOnly: which === 'free',
    whose: which === 'my_rsvps' ? 'answered' : undefined,
  };
};

/** Returns whether an event matches the filter; `ownIds` contains the events with an RSVP by the viewer. */
export const matchesLineupFilter = (
  event: Event,
  { which, category }: LineupFilter,
  ownIds: ReadonlySet<string>,
) =>
  isInCategory(event, category) &&
  (which !== 'free' || isFree(event)) &&
  (which !== 'my_rsvps' || ownIds.has(event.id));

/**
 * Returns the sort key for a list that starts on `from`, in the same order as the backend's `events_by_time`:
 * - events that are over come last
 * - each day's events near the viewer come first
 * - events that began on an earlier day come after new ones
 */
export function lineupSortKey(event: Event, now: Date, from: string, viewerPosition: LatLon | null = null) {
  const startedBefore = !!event.event_date && event.event_date < from;
  const daysSinceStart = startedBefore ? daysSinceEpoch(from) - daysSinceEpoch(event.event_date!) : 0;
  return [
    Number(isOver(event, now)),
    startedBefore ? from : event.event_date,
    Number(!viewerPosition || !isWithinKm(viewerPosition, event)),
    String(daysSinceStart).padStart(5, '0'),
    Number(!!event.stands_last),
    Number(!!event.stands_behind),
    event.event_time || '20:00',
    event.id,
  ].join(' ');
}
const daysSinceEpoch = (day: string) => Date.parse(day) / DAY_MS;

export const sortForLineup = (events: Event[], now: Date, from: string) =>
  events
    .map((event) => ({ event, place: lineupSortKey(event, now, from) }))
    .sort((a, b) => (a.place < b.place ? -1 : 1))
    .map(({ event }) => event);

/**
 * Returns the days on which an event is listed: every day of a festival, but only the first day of a night.
 */
export function listedDaysOf({
  event_date,
  end_date,
  end_time,
}: Pick<Event, 'event_date' | 'end_date' | 'end_time'>) {
  if (!event_date) return [];
  const last = end_date && end_time && end_time <= NIGHT_END_TIME ? addDays(end_date, -1) : end_date;
  const days = [event_date];
  while (last && days.at(-1)! < last && days.length < MAX_EVENT_DAYS)
    days.push(addDays(event_date, days.length));
  return days;
}

/** Returns the counts per day after an event was added or removed. */
export const updateDayCounts = (days: DaySummary[], event: Event, change: 1 | -1) =>
  listedDaysOf(event).reduce((all, day) => updateDayCount(day, all, event, change), days);

function updateDayCount(day: string, days: DaySummary[], event: Event, change: 1 | -1): DaySummary[] {
  const first = day === event.event_date ? change : 0;
  const now = days.find((dayCounts) => dayCounts.day === day) ?? {
    day,
    total: 0,
    begun: 0,
    going: 0,
    categories: [],
    has_free: false,
  };
  const next = {
    ...now,
    total: Math.max(0, now.total + change),
    begun: Math.max(0, now.begun + first),
    going: Math.max(0, now.going + first * (event.going || 0)),
    categories:
      change > 0 && event.category ? [...new Set([...now.categories, event.category])] : now.categories,
    has_free: now.has_free || (change > 0 && isFree(event)),
  };
  return [...days.filter((dayCounts) => dayCounts.day !== day), ...(next.total ? [next] : [])];
}

/** Returns a month's number of events, guests and categories, and whether it has free events. */
export const monthStatsOf = (days: DaySummary[]) => ({
  total: days.reduce((sum, { begun }) => sum + begun, 0),
  going: days.reduce((sum, { going }) => sum + going, 0),
  categories: new Set(days.flatMap(({ categories }) => categories)).size,
  hasFree: days.some(({ has_free }) => has_free),
});
