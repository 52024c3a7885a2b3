import { type EventTimes, eventEnd, eventStart, HOUR } from '../../core/time/time';

const USUAL_HOURS = 4;

/** When people move on: an event that names no end lasts a few hours, however long its door stays open. */
export function usualEnd(event: EventTimes | null | undefined): Date | null {
  const start = eventStart(event);
  if (!start || event?.end_date || event?.end_time) return eventEnd(event);
  return new Date(start.getTime() + USUAL_HOURS * HOUR);
}
