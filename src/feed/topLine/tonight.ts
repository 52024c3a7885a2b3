import { GeoUtils } from '../../core/geo';
import { clockAt, likelyEnd, localDay } from '../../core/time/time';
import type { Event } from '../../data/records';
import { isOff } from '../../eventkit/isOff';

const FROM_HOUR = 15;
/** An evening's drive. */
const NEAR_KM = 60;

/** From the afternoon until midnight people look for what is on tonight. */
export const isTonightWindow = (now = new Date()) => clockAt(now).getUTCHours() >= FROM_HOUR;

/** Today's, so long as it is not over. */
export function isEventTonight(event: Event, now = new Date()) {
  const end = likelyEnd(event);
  return event.event_date === localDay(now) && !isOff(event) && !(end && end < now);
}

type Spot = { lat: number; lon: number };

/** "3 events near you", "5 events, 3 near you"; without a position nothing is near. */
export function tonightLine(events: Event[], here: Spot | null) {
  const near = events.filter(
    ({ lat, lon }) =>
      here &&
      typeof lat === 'number' &&
      typeof lon === 'number' &&
      GeoUtils.getDistance(here.lat, here.lon, lat, lon) <= NEAR_KM,
  ).length;
  const all = `${events.length} ${events.length === 1 ? 'event' : 'events'}`;
  if (!near) return all;
  return near === events.length ? `${all} near you` : `${all}, ${near} near you`;
}
