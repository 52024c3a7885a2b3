import { type EventTimes, eventEnd, eventStart, HOUR_MS } from '../../core/time/time';

const DEFAULT_DURATION_HOURS = 4;

/** When people move on: an event that names no end lasts a few hours, however long its door stays open. */
export function estimatedEnd(event: EventTimes | null | undefined): Date | null {
  const start = eventStart(event);
  if (!start || event?.end_date || event?.end_time) return eventEnd(event);
  return new Date(start.getTime() + DEFAULT_DURATION_HOURS * HOUR_MS);
}
