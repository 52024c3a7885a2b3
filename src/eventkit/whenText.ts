import { shortDate, weekdayName } from '../core/time/dates';
import { localDay } from '../core/time/time';
import { hasBegun, isOver } from '../data/events/eventHours';
import type { Event } from '../data/records';
import { daysUntil } from './eventText';

type Timed = Pick<Event, 'event_date' | 'event_time' | 'end_date' | 'end_time'>;

const EVENING = '17:00';

/** "On now", "Today" or "Tonight"; empty for other days. */
function todayWord(event: Timed, now: Date) {
  if (isOver(event, now)) return '';
  if (hasBegun(event, now)) return 'On now';
  if (event.event_date !== localDay(now)) return '';
  return (event.event_time || EVENING) >= EVENING ? 'Tonight' : 'Today';
}

/** The day in a list: "Tonight", "Thu, 31 Dec". */
export const dayText = (event: Timed, now: Date) =>
  todayWord(event, now) || shortDate(event.event_date, { weekday: true });

/** Day and hour in little room: "On now", "Tonight 18:30", "Thu 17:30", "16 Jan 20:00". */
export function whenText(event: Timed, now: Date) {
  const word = todayWord(event, now);
  if (word === 'On now') return word;
  const day = event.event_date ?? '';
  const ahead = daysUntil(day, now);
  const isThisWeek = ahead > 0 && ahead < 7;
  const name = word || (isThisWeek ? weekdayName(day).slice(0, 3) : shortDate(day));
  return [name, event.event_time].filter(Boolean).join(' ');
}
