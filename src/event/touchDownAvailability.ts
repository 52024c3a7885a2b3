import { type DeviceLocation, formatKm, GeoUtils } from '../core/geo';
import { HOUR_MS, instantAt } from '../core/time/time';
import { closedReason, isDoorOpen, isTouchDownOpen } from '../data/events/eventHours';
import type { Event } from '../data/records';

const MAX_VENUE_DISTANCE_KM = 2;
/** Limit hours before the event: within 2 km, the user may just live or work nearby. */
const MAX_ARRIVAL_DISTANCE_KM = 0.5;
/** Attendees may arrive up to one hour before the start. */
const EARLY_ARRIVAL_MS = HOUR_MS;

type LatLon = { lat: number; lon: number };
type EventLocation = Pick<Event, 'lat' | 'lon'>;

/** Returns why this position is too far from the venue, or null if it is close enough or unknown. */
export function tooFarReason(
  event: EventLocation,
  position: DeviceLocation | null,
  maxKm = MAX_VENUE_DISTANCE_KM,
): string | null {
  if (!position || typeof event.lat !== 'number' || typeof event.lon !== 'number') return null;
  const km = GeoUtils.getDistance(position.lat, position.lon, event.lat, event.lon);
  return km - (position.offKm ?? 0) > maxKm
    ? `You need to be at the venue to Touch Down (${formatKm(km)} away)`
    : null;
}

/** Returns why Touch Down isn't open yet, or null from the first day of the event. */
export const notOpenYetReason = (event: Partial<Event>, now: Date): string | null =>
  isTouchDownOpen(event, now) ? null : 'Touch Down opens on the day of the Yolv';

/**
 * Returns whether the user can touch down:
 * - `here`: at the venue, or the position is unknown and the event starts within an hour or has started
 * - `perhaps`: the position is elsewhere, but may be outdated
 * - null: not possible
 */
export function touchDownAvailability(
  event: Event,
  position: LatLon | null,
  now: Date,
): 'here' | 'perhaps' | null {
  if (closedReason(event, now) ?? notOpenYetReason(event, now)) return null;
  const hasPositions = !!position && typeof event.lat === 'number' && typeof event.lon === 'number';
  const maxKm = isDoorOpen(event, now) ? MAX_VENUE_DISTANCE_KM : MAX_ARRIVAL_DISTANCE_KM;
  if (hasPositions && !tooFarReason(event, position, maxKm)) return 'here';
  // Without a start time, the event may start at any time of the day.
  const start = event.event_date && event.event_time ? instantAt(event.event_date, event.event_time) : null;
  if (start && start.getTime() - EARLY_ARRIVAL_MS > now.getTime()) return null;
  return hasPositions ? 'perhaps' : 'here';
}
