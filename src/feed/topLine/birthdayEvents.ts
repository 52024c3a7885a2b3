import { readOwnProfileRow } from '../../core/backend/ownProfileRow';
import { callRead } from '../../core/backend/requests';
import { GeoUtils, latLonOf } from '../../core/geo';
import { addDays, localDay } from '../../core/time/time';
import { selectEvents } from '../../data/events/feeds/eventQuery';
import { matchesCategories } from '../../data/events/feeds/matchesCategories';
import { normalizeEvents } from '../../data/events/normalizeEvent';
import type { Event } from '../../data/records';
import { readEventsForViewer } from '../visibleEvents';

/** Number of days before a birthday from which it is mentioned. */
export const BIRTHDAY_LEAD_DAYS = 40;
const MAX_DAYS_AFTER = 3;
const MAX_DISTANCE_KM = 60;
const MAX_EVENTS = 12;
const EVENT_COLUMNS =
  'id, author_id, title, description, category, categories, min_age, city, lat, lon, event_date, cover_url, media';
const PARTY_CATEGORIES = new Set(['nightlife', 'music', 'food', 'dance', 'party', 'market', 'art']);

type OptionalLocation = { lat?: number | null; lon?: number | null };

/** Returns the distance, or null if a position is missing. 0 counts as missing. */
const kmBetween = (a: OptionalLocation, b: OptionalLocation) =>
  a.lat && a.lon && b.lat && b.lon ? GeoUtils.getDistance(a.lat, a.lon, b.lat, b.lon) : null;

/** Returns nearby events for a birthday, parties first, then by distance. */
export function sortBirthdayEvents<E extends OptionalLocation & Parameters<typeof matchesCategories>[0]>(
  events: readonly E[],
  home: OptionalLocation,
) {
  const rank = (event: E) => (matchesCategories(event, PARTY_CATEGORIES) ? 0 : 1);
  return events
    .map((event) => ({ event, km: kmBetween(home, event) ?? Number.MAX_VALUE }))
    .filter(({ km }) => km <= MAX_DISTANCE_KM || km === Number.MAX_VALUE)
    .sort((a, b) => rank(a.event) - rank(b.event) || a.km - b.km)
    .slice(0, MAX_EVENTS)
    .map(({ event }) => event);
}

/**
 * Returns a filter for events near the user's home, because there are hundreds per day nationwide. Without a
 * home location, returns a filter that matches all.
 */
function nearHomeFilter(home: OptionalLocation | null | undefined) {
  const homePosition = latLonOf(home);
  if (!homePosition) return 'id.not.is.null';
  const [latitudeSpan, longitudeSpan] = [
    MAX_DISTANCE_KM / 111,
    MAX_DISTANCE_KM / 111 / Math.cos((homePosition.lat * Math.PI) / 180),
  ];
  const withinRange = (column: 'lat' | 'lon', degrees: number) =>
    `${column}.gte.${homePosition[column] - degrees},${column}.lte.${homePosition[column] + degrees}`;
  return `lat.is.null,and(${withinRange('lat', latitudeSpan)},${withinRange('lon', longitudeSpan)})`;
}

/**
 * Reads events to celebrate a birthday at, until a few days after it. Returns undefined if the request fails.
 */
export async function readBirthdayEvents(userId: string, daysUntil: number): Promise<Event[] | undefined> {
  const today = localDay();
  const ownProfile = await readOwnProfileRow(userId);
  const rows = await callRead('readBirthdayEvents', () =>
    selectEvents(EVENT_COLUMNS)
      .eq('status', 'published')
      .gte('event_date', today)
      .lte('event_date', addDays(today, daysUntil + MAX_DAYS_AFTER))
      .or(nearHomeFilter(ownProfile))
      .order('event_date')
      .limit(200),
  );
  return (
    rows && sortBirthdayEvents(await readEventsForViewer(userId, normalizeEvents(rows)), ownProfile ?? {})
  );
}
