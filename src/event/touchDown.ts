import type { DeviceLocation } from '../core/geo';
import { eventEnd, HOUR_MS, instantAt } from '../core/time/time';
import { CheckInManager } from '../data/events/door/checkInManager';
import type { Coords } from '../data/events/door/checkinQueue';
import { CheckinSync } from '../data/events/door/checkinSync';
import { closedReason } from '../data/events/eventHours';
import { refusalText } from '../data/kit/refusal';
import type { Event } from '../data/records';
import { LocationService } from '../device/place/locationService';
import { notOpenYetReason, tooFarReason } from './touchDownAvailability';

const MIN_DURATION_HOURS = 3;
const TOUCH_DOWN_FAILED = 'Touch Down failed. Try again.';

type EventTimeFields = Pick<Event, 'event_date' | 'event_time' | 'end_date' | 'end_time'>;

/** Until when a Touch Down shows somebody as there: the whole day, the whole night, and never under three hours. */
export function touchDownExpiry(event: EventTimeFields, now: Date): string {
  const day = event.end_date || event.event_date;
  const endTimes = [
    day ? (instantAt(day, '23:59')?.getTime() ?? 0) + 59_000 : 0,
    eventEnd(event)?.getTime() ?? 0,
    now.getTime() + MIN_DURATION_HOURS * HOUR_MS,
  ];
  return new Date(Math.max(...endTimes)).toISOString();
}

export interface TouchDownPrivacy {
  identityMode: string;
  /** What of a position others may know. */
  applyLocationPrivacy: (lat: number, lon: number) => Coords | null;
}

/**
 * Records that somebody is at the event: stored now, waiting for a connection, or refused with a reason. "unlocated" is
 * stored too, but the backend names others there only to users whose position is at the venue.
 */
export async function touchDown(
  event: Event,
  userId: string,
  { identityMode, applyLocationPrivacy }: TouchDownPrivacy,
): Promise<'stored' | 'unlocated' | 'queued' | { refusal: string }> {
  const now = new Date();
  const closedText = closedReason(event, now) ?? notOpenYetReason(event, now);
  if (closedText) return { refusal: closedText };
  let position: DeviceLocation | null = await LocationService.requestAndGet();
  if (tooFarReason(event, position && { ...position, offKm: 0 })) {
    // It may be a minute old: from before they arrived.
    position = (await LocationService.readExact().catch(() => null)) ?? position;
    const refusal = tooFarReason(event, position);
    if (refusal) return { refusal };
    // Known only roughly, it doesn't say where they are, and the backend would refuse it.
    if (position?.offKm && tooFarReason(event, { ...position, offKm: 0 })) position = null;
  }
  const coords = (position && applyLocationPrivacy(position.lat, position.lon)) ?? {};
  const options = { expiresAt: touchDownExpiry(event, now), identityMode };
  try {
    if (await CheckInManager.touchDown(event.id, userId, coords, options))
      return position || event.lat == null || event.lon == null ? 'stored' : 'unlocated';
  } catch (error) {
    return { refusal: refusalText(error) ?? TOUCH_DOWN_FAILED };
  }
  const isQueued = await CheckinSync.queueIfOffline(event.id, userId, coords, options);
  return isQueued ? 'queued' : { refusal: TOUCH_DOWN_FAILED };
}
