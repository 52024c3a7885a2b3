import { shortDate, weekdayName } from '../core/time/dates';
import { localDay } from '../core/time/time';
import { hasBegun, isOver } from '../data/events/eventHours';
import type { Event } from '../data/records';
import { daysUntil } from './eventText';

type TimedEvent = Pick<Event, 'event_date' | 'event_time' | 'end_date' | 'end_time'>;

const EVENING_START = '17:00';

/** Returns "On now", "Today" or "Tonight", or an empty string for other days. */
function todayLabelOf(event: TimedEvent, now: Date) {
  if (isOver(event, now)) return '';
  if (hasBegun(event, now)) return 'On now';
  if (event.event_date !== localDay(now)) return '';
  return (event.event_time || EVENING_START) >= EVENING_START ? 'Tonight' : 'Today';
}

/** Returns the day for lists, such as "Tonight" or "Thu, 31 Dec". */
export const eventDayText = (event: TimedEvent, now: Date) =>
  todayLabelOf(event, now) || shortDate(event.event_date, { weekday: true });

/** Returns a short date and time: "On now", "Tonight 18:30", "Thu 17:30", "16 Jan 20:00". */
export function eventTimeText(event: TimedEvent, now: Date) {
  const todayLabel = todayLabelOf(event, now);
  if (todayLabel === 'On now') return todayLabel;
  const day = event.event_date ?? '';
  const daysAhead = daysUntil(day, now);
  const isThisWeek = daysAhead > 0 && daysAhead < 7;
  const name = todayLabel || (isThisWeek ? weekdayName(day).slice(0, 3) : shortDate(day));
  return [name, event.event_time].filter(Boolean).join(' ');
}
