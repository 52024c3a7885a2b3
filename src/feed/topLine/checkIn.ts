import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { GeoUtils } from '../../core/geo';
import { addDays, HOUR, localDay } from '../../core/time/time';
import { LONGEST_DAYS, mayArrive, whyClosed } from '../../data/events/eventHours';
import { readStandings } from '../../data/events/eventStanding';
import type { ColumnsIn, Event } from '../../data/records';
import type { LocationFix } from '../../device/place/locationService';

const AT_VENUE_KM = 0.5;
const COLUMNS =
  'id, title, venue_name, lat, lon, event_date, event_time, end_date, end_time, status, deleted_at';

export type Venue = Pick<Event, ColumnsIn<typeof COLUMNS>>;

/** People arrive there now: its day has come, and it is not over, which a night is long after midnight. */
export const isOn = (event: Venue, now: Date) =>
  !event.deleted_at && mayArrive(event, now) && !whyClosed(event, now);

/** The event at which somebody stands: the nearest within half a kilometre. */
export function nearestCheckInTarget<E extends Venue>(
  events: readonly E[],
  position: Partial<LocationFix> | null,
  now: Date,
): E | null {
  const { lat, lon } = position ?? {};
  if (!Number.isFinite(lat) || !Number.isFinite(lon)) return null;
  let nearest: { event: E; km: number } | null = null;
  for (const event of events) {
    if (!Number.isFinite(event.lat) || !Number.isFinite(event.lon) || !isOn(event, now)) continue;
    const km = GeoUtils.getDistance(lat as number, lon as number, event.lat as number, event.lon as number);
    if (km <= AT_VENUE_KM && !(nearest && nearest.km <= km)) nearest = { event, km };
  }
  return nearest?.event ?? null;
}

/** Where they are already stands among the others: else they would seem to be next door. */
type Target = Venue & { isHere: boolean };

/**
 * What is on now of what the person saved or said yes or maybe to; nothing once they have touched down at all of it. Undefined
 * when it could not be read.
 */
export async function readCheckInTargets(userId: string, now: Date): Promise<Target[] | undefined> {
  const today = localDay(now);
  const lastDay = localDay(now.getTime() + 2 * HOUR);
  const own = await callRead('readCheckInTargets', () =>
    backendClient
      .from('profiles')
      .select(`saved_events(events!inner(${COLUMNS})), event_rsvps(events!inner(${COLUMNS}))`)
      .eq('id', userId)
      .in('event_rsvps.status', ['going', 'maybe'])
      .lte('saved_events.events.event_date', lastDay)
      .gte('saved_events.events.event_date', addDays(today, -LONGEST_DAYS))
      .lte('event_rsvps.events.event_date', lastDay)
      .gte('event_rsvps.events.event_date', addDays(today, -LONGEST_DAYS))
      .maybeSingle(),
  );
  if (!own) return own === null ? [] : undefined;
  const all = new Map([...own.saved_events, ...own.event_rsvps].map(({ events }) => [events.id, events]));
  const near = [...all.values()].filter(
    (event) => Number.isFinite(event.lat) && Number.isFinite(event.lon) && isOn(event, now),
  );
  if (!near.length) return [];
  // The backend knows where one night ends and a festival's next day begins.
  const standings = await readStandings(
    near.map(({ id }) => id),
    userId,
  );
  if (!standings) return undefined;
  const targets = near.flatMap((event) => {
    const standing = standings.find(({ eventId }) => eventId === event.id);
    return standing ? [{ ...event, isHere: standing.marks.isHere }] : [];
  });
  // Of two in the same house the first counts as the nearest.
  targets.sort((a, b) => Number(b.isHere) - Number(a.isHere));
  return targets.some(({ isHere }) => !isHere) ? targets : [];
}
