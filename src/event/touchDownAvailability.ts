import { type DeviceLocation, formatKm, GeoUtils } from '../core/geo';
import { HOUR_MS, instantAt } from '../core/time/time';
import { canArrive, closedReason, isDoorOpen } from '../data/events/eventHours';
import type { Event } from '../data/records';

const MAX_VENUE_DISTANCE_KM = 2;
/** Hours before, within two kilometres stands whoever lives or works in that part of town. */
const MAX_ARRIVAL_DISTANCE_KM = 0.5;
/** Doors open before the first song. */
const EARLY_ARRIVAL_MS = HOUR_MS;

type LatLon = { lat: number; lon: number };
type EventLocation = Pick<Event, 'lat' | 'lon'>;

/** Why somebody at this position is not at the event; null when they are, or when nobody can tell. */
export function tooFarReason(
  event: EventLocation,
  position: DeviceLocation | null,
  mostKm = MAX_VENUE_DISTANCE_KM,
): string | null {
  if (!position || typeof event.lat !== 'number' || typeof event.lon !== 'number') return null;
  const km = GeoUtils.getDistance(position.lat, position.lon, event.lat, event.lon);
  return km - (position.offKm ?? 0) > mostKm
    ? `You need to be at the venue to Touch Down (${formatKm(km)} away)`
    : null;
}

/** Why nobody touches down there yet; null from its first day on. */
export const notOpenYetReason = (event: Partial<Event>, now: Date): string | null =>
  canArrive(event, now) ? null : 'Touch Down opens on the day of the Yolv';

/**
 * Whether there is a Touch Down to make: "here" for somebody at the venue, or around the start where nobody can tell;
 * "perhaps" for who seems to be elsewhere then, since a position may be old.
 */
export function touchDownAvailability(
  event: Event,
  here: LatLon | null,
  now: Date,
): 'here' | 'perhaps' | null {
  if (closedReason(event, now) ?? notOpenYetReason(event, now)) return null;
  const isPlaced = !!here && typeof event.lat === 'number' && typeof event.lon === 'number';
  const mostKm = isDoorOpen(event, now) ? MAX_VENUE_DISTANCE_KM : MAX_ARRIVAL_DISTANCE_KM;
  if (isPlaced && !tooFarReason(event, here, mostKm)) return 'here';
  // Without a time of day it may begin at any.
  const start = event.event_date && event.event_time ? instantAt(event.event_date, event.event_time) : null;
  if (start && start.getTime() - EARLY_ARRIVAL_MS > now.getTime()) return null;
  return isPlaced ? 'perhaps' : 'here';
}
