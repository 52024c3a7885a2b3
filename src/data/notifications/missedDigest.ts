import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { GeoUtils } from '../../core/geo';
import { storage } from '../../core/store/storage';
import { onSignOut } from '../../core/store/userSession';
import { addDays, DAY_MS, localDay } from '../../core/time/time';
import { type LocationFix, LocationService } from '../../device/place/locationService';
import { filterByViewerAge } from '../events/contentRating';
import { BlockManager } from '../people/blockManager';
import { loadViewerAge } from '../people/viewerAge';
import { NotificationService } from './notificationService';

const LAST_RUN_KEY = '@zuzez_missed_digest_v1';
const KM_PER_DEGREE = 111;

onSignOut(() => void storage.remove(LAST_RUN_KEY));

interface PastEvent {
  id: string;
  title: string;
  venue_name?: string | null;
  lat: number | null;
  lon: number | null;
  vibe_count?: number | null;
  author_id?: string | null;
}

/** Returns the most liked events near the user that they didn't attend. */
export function pickMissedEvents<E extends PastEvent>(
  events: E[],
  {
    userId,
    attended,
    at,
    radiusKm,
  }: { userId: string; attended: Set<string>; at: LocationFix; radiusKm: number },
): E[] {
  return events
    .filter(({ id, author_id, lat, lon }) => {
      if (author_id === userId || attended.has(id) || lat === null || lon === null) return false;
      return GeoUtils.getDistance(at.lat, at.lon, lat, lon) <= radiusKm;
    })
    .sort((a, b) => (b.vibe_count ?? 0) - (a.vibe_count ?? 0))
    .slice(0, 10);
}

/** Returns events of the last eight days in the square around the search circle. */
function readPastEventsNearby({ lat, lon }: LocationFix, radiusKm: number, now: Date) {
  const today = localDay(now);
  const high = radiusKm / KM_PER_DEGREE;
  const wide = high / Math.max(Math.cos((lat * Math.PI) / 180), 0.01);
  return callRead('missedDigest', () =>
    backendClient
      .from('events')
      .select('id, title, description, min_age, venue_name, event_date, lat, lon, vibe_count, author_id')
      .gte('event_date', addDays(today, -8))
      .lt('ends_on', today)
      .is('deleted_at', null)
      .neq('status', 'cancelled')
      .gte('lat', lat - high)
      .lte('lat', lat + high)
      .gte('lon', lon - wide)
      .lte('lon', lon + wide)
      .order('vibe_count', { ascending: false })
      .limit(400),
  );
}

/** Returns the IDs of attended events from both tables; undefined if a request fails. */
async function readAttendedIds(userId: string) {
  const reads = (['event_checkins', 'event_stamps'] as const).map((table) =>
    callRead('missedDigest.attended', () =>
      backendClient
        .from(table)
        .select('event_id')
        .eq('user_id', userId)
        .order('created_at', { ascending: false })
        .limit(1000),
    ),
  );
  const rows = await Promise.all(reads);
  if (rows.some((tableRows) => !tableRows)) return undefined;
  return new Set(
    rows
      .flat()
      .map((row) => row?.event_id ?? null)
      .filter((id): id is string => id !== null),
  );
}

/** Notifies the user once a week about missed events nearby. */
export async function maybeSendMissedDigest(
  user: { id?: string } | null | undefined,
  radiusKm = 25,
  now = new Date(),
): Promise<void> {
  if (!user?.id) return;
  const last = Number(await storage.get(LAST_RUN_KEY));
  // The device clock may have been wrong at the last run.
  if (last && Math.abs(now.getTime() - last) < 7 * DAY_MS) return;
  // Don't ask for the location permission here, because no user action would explain it.
  const at = (await LocationService.isAllowed()) ? await LocationService.getUnasked() : null;
  if (!at) return;
  const events = await readPastEventsNearby(at, radiusKm, now);
  const attended = events?.length ? await readAttendedIds(user.id) : new Set<string>();
  // Don't record the run, so that the next app start tries again.
  if (!events || !attended) return;
  const blocked = await BlockManager.getBlockedIds(user.id);
  const unblockedEvents = events.filter(({ author_id }) => !author_id || !blocked.includes(author_id));
  const allowedEvents = filterByViewerAge(unblockedEvents, await loadViewerAge(user.id));
  const missedEvents = pickMissedEvents(allowedEvents, { userId: user.id, attended, at, radiusKm });
  await storage.set(LAST_RUN_KEY, String(now.getTime()));
  const ids = missedEvents.map(({ id }) => id);
  await NotificationService.send('missed_digest', ids[0], ids);
}
