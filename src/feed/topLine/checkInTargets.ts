import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { GeoUtils } from '../../core/geo';
import { addDays, HOUR_MS, localDay } from '../../core/time/time';
import { closedReason, isTouchDownOpen, MAX_EVENT_DAYS } from '../../data/events/eventHours';
import { readViewerStatuses } from '../../data/events/viewerStatus';
import type { ColumnsIn, Event } from '../../data/records';
import type { LocationFix } from '../../device/place/locationService';

const MAX_VENUE_DISTANCE_KM = 0.5;
const VENUE_COLUMNS =
  'id, title, venue_name, lat, lon, event_date, event_time, end_date, end_time, status, deleted_at';

export type CheckInEvent = Pick<Event, ColumnsIn<typeof VENUE_COLUMNS>>;

/** Returns whether people can touch down at the event now, including after midnight. */
export const isCheckInOpen = (event: CheckInEvent, now: Date) =>
  !event.deleted_at && isTouchDownOpen(event, now) && !closedReason(event, now);

/** Returns the nearest event within 500 m of the position. */
export function nearestCheckInTarget<E extends CheckInEvent>(
  events: readonly E[],
  position: Partial<LocationFix> | null,
  now: Date,
): E | null {
  const { lat, lon } = position ?? {};
  if (!Number.isFinite(lat) || !Number.isFinite(lon)) return null;
  let nearest: { event: E; km: number } | null = null;
  for (const event of events) {
    if (!Number.isFinite(event.lat) || !Number.isFinite(event.lon) || !isCheckInOpen(event, now)) continue;
    const km = GeoUtils.getDistance(lat as number, lon as number, event.lat as number, event.lon as number);
    if (km <= MAX_VENUE_DISTANCE_KM && !(nearest && nearest.km <= km)) nearest = { event, km };
  }
  return nearest?.event ?? null;
}

/**
 * Includes events where the user has touched down. Without them, the nearest other event would be suggested.
 */
type CheckInTarget = CheckInEvent & { isHere: boolean };

/**
 * Reads running events that the user has saved or answered with "going" or "maybe". Returns an empty list
 * after a Touch Down at all of them, undefined if the request fails.
 */
export async function readCheckInTargets(userId: string, now: Date): Promise<CheckInTarget[] | undefined> {
  const today = localDay(now);
  const lastDay = localDay(now.getTime() + 2 * HOUR_MS);
  const ownEvents = await callRead('readCheckInTargets', () =>
    backendClient
      .from('profiles')
      .select(`saved_events(events!inner(${VENUE_COLUMNS})), event_rsvps(events!inner(${VENUE_COLUMNS}))`)
      .eq('id', userId)
      .in('event_rsvps.status', ['going', 'maybe'])
      .lte('saved_events.events.event_date', lastDay)
      .gte('saved_events.events.event_date', addDays(today, -MAX_EVENT_DAYS))
      .lte('event_rsvps.events.event_date', lastDay)
      .gte('event_rsvps.events.event_date', addDays(today, -MAX_EVENT_DAYS))
      .maybeSingle(),
  );
  if (!ownEvents) return ownEvents === null ? [] : undefined;
  const all = new Map(
    [...ownEvents.saved_events, ...ownEvents.event_rsvps].map(({ events }) => [events.id, events]),
  );
  const openEvents = [...all.values()].filter(
    (event) => Number.isFinite(event.lat) && Number.isFinite(event.lon) && isCheckInOpen(event, now),
  );
  if (!openEvents.length) return [];
  // Let the backend decide which Touch Downs are still valid: it knows when a festival day ends.
  const viewerStatuses = await readViewerStatuses(
    openEvents.map(({ id }) => id),
    userId,
  );
  if (!viewerStatuses) return undefined;
  const targets = openEvents.flatMap((event) => {
    const viewerStatus = viewerStatuses.find(({ eventId }) => eventId === event.id);
    return viewerStatus ? [{ ...event, isHere: viewerStatus.status.isHere }] : [];
  });
  // If two events have the same distance, prefer the one where the user is.
  targets.sort((a, b) => Number(b.isHere) - Number(a.isHere));
  return targets.some(({ isHere }) => !isHere) ? targets : [];
}
