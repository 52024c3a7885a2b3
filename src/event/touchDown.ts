import { refusalText } from '../core/backend/requests';
import type { DeviceLocation } from '../core/geo';
import { eventEnd, HOUR_MS, instantAt } from '../core/time/time';
import { CheckInManager } from '../data/events/door/checkInManager';
import type { Coords } from '../data/events/door/checkinQueue';
import { CheckinSync } from '../data/events/door/checkinSync';
import { closedReason } from '../data/events/eventHours';
import type { Event } from '../data/records';
import { LocationService } from '../device/place/locationService';
import { notOpenYetReason, tooFarReason } from './touchDownAvailability';

const MIN_DURATION_HOURS = 3;
const TOUCH_DOWN_FAILED = 'Touch Down failed. Try again.';

type EventTimeFields = Pick<Event, 'event_date' | 'event_time' | 'end_date' | 'end_time'>;

/**
 * Returns when a Touch Down expires: after the event and its last day, but no earlier than three hours from
 * now.
 */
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
  /** Returns the position that others may see, or null. */
  applyLocationPrivacy: (lat: number, lon: number) => Coords | null;
}

/**
 * Records that the user is at the event. Returns whether it was stored, queued or refused with a reason.
 * `unlocated` means stored without a position: the backend then doesn't list other people there.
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
    // The last known position may be a minute old, from before the arrival.
    position = (await LocationService.readExact().catch(() => null)) ?? position;
    const refusal = tooFarReason(event, position);
    if (refusal) return { refusal };
    // Drop inaccurate positions away from the venue: the backend would refuse them.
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
