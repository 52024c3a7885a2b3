import { GeoUtils } from '../core/geo';
import { dateAt, eventEnd, HOUR, localDay } from '../core/time/time';
import { CheckInManager } from '../data/events/checkInManager';
import { CheckinSync, type Coords } from '../data/events/checkinQueue';
import { whyClosed } from '../data/events/whyClosed';
import type { Event } from '../data/records';
import { LocationService } from '../device/locationService';

const VENUE_KM = 2;
const AT_LEAST_HOURS = 3;
/** Doors open before the first song. */
const EARLY = HOUR;

type Place = Pick<Event, 'lat' | 'lon'>;
type Times = Pick<Event, 'event_date' | 'event_time' | 'end_date' | 'end_time'>;

/** Why somebody at this position is not at the event; null when they are, or when nobody can tell. */
export function farFrom(event: Place, position: { lat: number; lon: number } | null): string | null {
  if (!position || typeof event.lat !== 'number' || typeof event.lon !== 'number') return null;
  const km = GeoUtils.getDistance(position.lat, position.lon, event.lat, event.lon);
  return km > VENUE_KM ? `You need to be at the venue to Touch Down (${km.toFixed(1)}km away)` : null;
}

/** Why nobody touches down there yet; null from its first day on. */
export const notYet = ({ event_date }: Pick<Event, 'event_date'>, now = new Date()): string | null =>
  event_date && event_date > localDay(now) ? 'Touch Down opens on the day of the Yolv' : null;

/**
 * Whether there is a Touch Down to make: "here" for somebody at the venue, or around the start where nobody can tell;
 * "perhaps" for who seems to be elsewhere then, since a position may be old.
 */
export function landing(
  event: Event,
  here: { lat: number; lon: number } | null,
  now = new Date(),
): 'here' | 'perhaps' | null {
  if (whyClosed(event, now) ?? notYet(event, now)) return null;
  const isPlaced = !!here && typeof event.lat === 'number' && typeof event.lon === 'number';
  if (isPlaced && !farFrom(event, here)) return 'here';
  // Without a time of day it may begin at any.
  const start = event.event_date && event.event_time ? dateAt(event.event_date, event.event_time) : null;
  if (start && start.getTime() - EARLY > now.getTime()) return null;
  return isPlaced ? 'perhaps' : 'here';
}

/** Until when a Touch Down shows somebody as there: the whole day, the whole night, and never under three hours. */
export function touchDownExpiry(event: Times, now = new Date()): string {
  const day = event.end_date || event.event_date;
  const ends = [
    day ? (dateAt(day, '23:59')?.getTime() ?? 0) + 59_000 : 0,
    eventEnd(event)?.getTime() ?? 0,
    now.getTime() + AT_LEAST_HOURS * HOUR,
  ];
  return new Date(Math.max(...ends)).toISOString();
}

export interface Privacy {
  identityMode: string;
  /** What of a position others may know. */
  applyLocationPrivacy: (lat: number, lon: number) => Coords | null;
}

/** Records that somebody is at the event: stored now, waiting for a connection, or refused with a reason. */
export async function touchDown(
  event: Event,
  userId: string,
  { identityMode, applyLocationPrivacy }: Privacy,
): Promise<'stored' | 'queued' | { refusal: string }> {
  const closed = whyClosed(event) ?? notYet(event);
  if (closed) return { refusal: closed };
  let position = await LocationService.requestAndGet();
  if (farFrom(event, position)) {
    // It may be a minute old: from before they arrived.
    position = (await LocationService.readExact().catch(() => null)) ?? position;
    const refusal = farFrom(event, position);
    if (refusal) return { refusal };
  }
  const coords = (position && applyLocationPrivacy(position.lat, position.lon)) ?? {};
  const options = { expiresAt: touchDownExpiry(event), identityMode };
  if (await CheckInManager.touchDown(event.id, userId, coords, options)) return 'stored';
  const isQueued = await CheckinSync.queueIfOffline(event.id, userId, coords, options);
  return isQueued ? 'queued' : { refusal: 'Touch Down failed. Try again.' };
}
