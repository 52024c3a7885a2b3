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

/** The most vibed of the events that happened near the user without them. */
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

/** Events of the last eight days in the square around the circle. */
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

/** Where the user was, whichever way it was recorded; undefined when that could not be read. */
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

/** Once a week, tells the user what happened nearby without them. */
export async function maybeSendMissedDigest(
  user: { id?: string } | null | undefined,
  radiusKm = 25,
  now = new Date(),
): Promise<void> {
  if (!user?.id) return;
  const last = Number(await storage.get(LAST_RUN_KEY));
  // The device's clock may have been ahead.
  if (last && Math.abs(now.getTime() - last) < 7 * DAY_MS) return;
  // Nothing that the user did explains a location prompt here.
  const at = (await LocationService.isAllowed()) ? await LocationService.getUnasked() : null;
  if (!at) return;
  const events = await readPastEventsNearby(at, radiusKm, now);
  const attended = events?.length ? await readAttendedIds(user.id) : new Set<string>();
  // The next start tries again: a week begins only with a digest that was worked out.
  if (!events || !attended) return;
  const blocked = await BlockManager.getBlockedIds(user.id);
  const unblockedEvents = events.filter(({ author_id }) => !author_id || !blocked.includes(author_id));
  const allowedEvents = filterByViewerAge(unblockedEvents, await loadViewerAge(user.id));
  const missed = pickMissedEvents(allowedEvents, { userId: user.id, attended, at, radiusKm });
  await storage.set(LAST_RUN_KEY, String(now.getTime()));
  const ids = missed.map(({ id }) => id);
  await NotificationService.send('missed_digest', ids[0], ids);
}
