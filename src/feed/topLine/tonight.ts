import { isWithinKm, type LatLon, MAX_TONIGHT_DISTANCE_KM } from '../../core/geo';
import { localDay, toLocalClock } from '../../core/time/time';
import { expectedEnd, isLongEvent, isOver, lastDayOf } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { isEventUnavailable } from '../../eventkit/eventAvailability';

const TONIGHT_START_HOUR = 15;

/** Returns whether it is between 15:00 and midnight. */
export const isTonightWindow = (now: Date) => toLocalClock(now).getUTCHours() >= TONIGHT_START_HOUR;

/**
 * Returns whether the event is today and not over yet. Includes every day of a festival and of events that
 * run for weeks.
 */
export function isEventTonight(event: Event, now: Date) {
  const today = localDay(now);
  const { event_date: first } = event;
  if (!first || first > today || (lastDayOf(event) ?? '') < today || isEventUnavailable(event)) return false;
  if (isLongEvent(event)) return !isOver({ ...event, event_date: today, end_date: null }, now);
  const end = expectedEnd(event);
  return !(end && end < now);
}

/**
 * Returns a text such as "3 events near you" or "5 events, 3 near you". Without a position, only the total.
 * `hasMore` adds a plus sign.
 */
export function tonightText(events: Event[], position: LatLon | null, hasMore: boolean) {
  const nearbyCount = events.filter(
    (event) => position && isWithinKm(position, event, MAX_TONIGHT_DISTANCE_KM),
  ).length;
  const all = `${events.length}${hasMore ? '+' : ''} ${events.length === 1 ? 'event' : 'events'}`;
  if (!nearbyCount) return all;
  return nearbyCount === events.length ? `${all} near you` : `${all}, ${nearbyCount} near you`;
}
