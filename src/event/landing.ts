import { type FoundSpot, GeoUtils, kmText } from '../core/geo';
import { dateAt, HOUR } from '../core/time/time';
import { isDoorOpen, mayArrive, whyClosed } from '../data/events/eventHours';
import type { Event } from '../data/records';

const VENUE_KM = 2;
/** Hours before, within two kilometres stands whoever lives or works in that part of town. */
const DOOR_KM = 0.5;
/** Doors open before the first song. */
const EARLY = HOUR;

type Spot = { lat: number; lon: number };
type Place = Pick<Event, 'lat' | 'lon'>;

/** Why somebody at this position is not at the event; null when they are, or when nobody can tell. */
export function farFrom(event: Place, position: FoundSpot | null, mostKm = VENUE_KM): string | null {
  if (!position || typeof event.lat !== 'number' || typeof event.lon !== 'number') return null;
  const km = GeoUtils.getDistance(position.lat, position.lon, event.lat, event.lon);
  return km - (position.offKm ?? 0) > mostKm
    ? `You need to be at the venue to Touch Down (${kmText(km)} away)`
    : null;
}

/** Why nobody touches down there yet; null from its first day on. */
export const notYet = (event: Partial<Event>, now: Date): string | null =>
  mayArrive(event, now) ? null : 'Touch Down opens on the day of the Yolv';

/**
 * Whether there is a Touch Down to make: "here" for somebody at the venue, or around the start where nobody can tell;
 * "perhaps" for who seems to be elsewhere then, since a position may be old.
 */
export function landing(event: Event, here: Spot | null, now: Date): 'here' | 'perhaps' | null {
  if (whyClosed(event, now) ?? notYet(event, now)) return null;
  const isPlaced = !!here && typeof event.lat === 'number' && typeof event.lon === 'number';
  const mostKm = isDoorOpen(event, now) ? VENUE_KM : DOOR_KM;
  if (isPlaced && !farFrom(event, here, mostKm)) return 'here';
  // Without a time of day it may begin at any.
  const start = event.event_date && event.event_time ? dateAt(event.event_date, event.event_time) : null;
  if (start && start.getTime() - EARLY > now.getTime()) return null;
  return isPlaced ? 'perhaps' : 'here';
}
