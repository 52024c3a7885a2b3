import { shortDate } from '../../core/time/dates';
import { addDays } from '../../core/time/time';
import { lastDay } from '../../data/events/eventHours';
import type { Event } from '../../data/records';

/** The day on which an act or a session is, for events of several days. */
export function dayField<const Key extends string>(key: Key, event: Event) {
  const first = event.event_date;
  const last = lastDay(event);
  if (!first || !last || last <= first) return [];
  const days = [first];
  while (days[days.length - 1] < last) days.push(addDays(days[days.length - 1], 1));
  const options = days.map((day) => ({ key: day, label: shortDate(day, { weekday: true }) }));
  return [{ kind: 'choice' as const, key, label: 'Day', options, start: first }];
}
