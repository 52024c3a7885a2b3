import { DEFAULT_EVENT_TIME } from '../../core/time/time';
import { isOver } from '../../data/events/eventHours';
import type { Event } from '../../data/records';

/** Sorts events by day and time, past ones last. */
export function sortByDay(events: readonly Event[], now: Date) {
  const key = (event: Event) =>
    [Number(isOver(event, now)), event.event_date ?? '9999', event.event_time || DEFAULT_EVENT_TIME].join(
      ' ',
    );
  return [...events].sort((a, b) => (key(a) < key(b) ? -1 : Number(key(a) > key(b))));
}
