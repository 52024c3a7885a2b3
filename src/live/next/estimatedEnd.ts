import { type EventTimes, eventEnd, eventStart, HOUR_MS } from '../../core/time/time';

const DEFAULT_DURATION_HOURS = 4;

/**
 * Returns when people usually leave. Events without an end time are assumed to last a few hours, even if
 * check-in stays open longer.
 */
export function estimatedEnd(event: EventTimes | null | undefined): Date | null {
  const start = eventStart(event);
  if (!start || event?.end_date || event?.end_time) return eventEnd(event);
  return new Date(start.getTime() + DEFAULT_DURATION_HOURS * HOUR_MS);
}
