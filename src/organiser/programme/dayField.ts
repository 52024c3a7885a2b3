import { shortDate } from '../../core/time/dates';
import { addDays } from '../../core/time/time';
import { lastDayOf } from '../../data/events/eventHours';
import type { Event } from '../../data/records';

/** Returns "Fri, 13 Nov" for acts and sessions of multi-day events; else an empty text. */
export const programmeDayText = (event: Event, day: string | null) =>
  day && programmeDayField('day', event).length ? shortDate(day, { weekday: true }) : '';

/** Returns the day field for acts and sessions of multi-day events; else no field. */
export function programmeDayField<const Key extends string>(key: Key, event: Event) {
  const first = event.event_date;
  const last = lastDayOf(event);
  if (!first || !last || last <= first) return [];
  const days = [first];
  while (days[days.length - 1] < last) days.push(addDays(days[days.length - 1], 1));
  const options = days.map((day) => ({ key: day, label: shortDate(day, { weekday: true }) }));
  return [{ kind: 'choice' as const, key, label: 'Day', options, start: first }];
}
