import { clockAt, eventEnd, localDay } from '../../core/time/time';
import type { Event } from '../../data/records';
import { isOff } from '../../eventkit/isOff';

const FROM_HOUR = 15;

/** From the afternoon until midnight people look for what is on tonight. */
export const isTonightWindow = (now = new Date()) => clockAt(now).getUTCHours() >= FROM_HOUR;

/** Today's, so long as it is not over. */
export function isEventTonight(event: Event, now = new Date()) {
  const end = eventEnd(event);
  return event.event_date === localDay(now) && !isOff(event) && !(end && end < now);
}
