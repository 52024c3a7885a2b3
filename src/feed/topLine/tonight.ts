import { EVENING_KM, isAround, type Spot } from '../../core/geo';
import { clockAt, localDay } from '../../core/time/time';
import { apparentEnd, isLong, isOver, lastDay } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { isOff } from '../../eventkit/isOff';

const FROM_HOUR = 15;

/** From the afternoon until midnight people look for what is on tonight. */
export const isTonightWindow = (now: Date) => clockAt(now).getUTCHours() >= FROM_HOUR;

/** Today's, and festivals on each of their days, so long as it is not over. What goes on for weeks has hours every day. */
export function isEventTonight(event: Event, now: Date) {
  const today = localDay(now);
  const { event_date: first } = event;
  if (!first || first > today || (lastDay(event) ?? '') < today || isOff(event)) return false;
  if (isLong(event)) return !isOver({ ...event, event_date: today, end_date: null }, now);
  const end = apparentEnd(event);
  return !(end && end < now);
}

/** "3 events near you", "5 events, 3 near you"; without a position nothing is near. */
export function tonightLine(events: Event[], here: Spot | null) {
  const near = events.filter((event) => here && isAround(here, event, EVENING_KM)).length;
  const all = `${events.length} ${events.length === 1 ? 'event' : 'events'}`;
  if (!near) return all;
  return near === events.length ? `${all} near you` : `${all}, ${near} near you`;
}
