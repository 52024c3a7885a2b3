import { readOwnRow } from '../../core/backend/ownRow';
import { callRead } from '../../core/backend/requests';
import { GeoUtils, spotOf } from '../../core/geo';
import { addDays, localDay } from '../../core/time/time';
import { selectEvents } from '../../data/events/feeds/eventQuery';
import { isOfKind } from '../../data/events/feeds/isOfKind';
import { normalizeEvents } from '../../data/events/normalizeEvent';
import type { Event } from '../../data/records';
import { eventsForViewer } from '../viewer';

/** From so many days before on. */
export const BIRTHDAY_LEAD_DAYS = 40;
const DAYS_AFTER = 3;
const NEAR_KM = 60;
const SHOWN = 12;
const COLUMNS =
  'id, author_id, title, description, category, categories, min_age, city, lat, lon, event_date, cover_url, media';
const PARTY = new Set(['nightlife', 'music', 'food', 'dance', 'party', 'market', 'art']);

type Place = { lat?: number | null; lon?: number | null };

/** Null when either of them has no position; 0 stands for none. */
const kmBetween = (one: Place, other: Place) =>
  one.lat && one.lon && other.lat && other.lon
    ? GeoUtils.getDistance(one.lat, one.lon, other.lat, other.lon)
    : null;

/** What suits a birthday: near, parties first, then the nearest. */
export function birthdayOrder<E extends Place & Parameters<typeof isOfKind>[0]>(
  events: readonly E[],
  home: Place,
) {
  const rank = (event: E) => (isOfKind(event, PARTY) ? 0 : 1);
  return events
    .map((event) => ({ event, km: kmBetween(home, event) ?? Number.MAX_VALUE }))
    .filter(({ km }) => km <= NEAR_KM || km === Number.MAX_VALUE)
    .sort((a, b) => rank(a.event) - rank(b.event) || a.km - b.km)
    .slice(0, SHOWN)
    .map(({ event }) => event);
}

/** Among hundreds a day in the whole country, those near home; who has no home looks at all of them. */
function aroundHome(home: Place | null | undefined) {
  const spot = spotOf(home);
  if (!spot) return 'id.not.is.null';
  const [high, wide] = [NEAR_KM / 111, NEAR_KM / 111 / Math.cos((spot.lat * Math.PI) / 180)];
  const within = (column: 'lat' | 'lon', reach: number) =>
    `${column}.gte.${spot[column] - reach},${column}.lte.${spot[column] + reach}`;
  return `lat.is.null,and(${within('lat', high)},${within('lon', wide)})`;
}

/** Where to celebrate until a few days after the birthday; undefined when it could not be read. */
export async function readBirthdayPlaces(userId: string, daysUntil: number): Promise<Event[] | undefined> {
  const today = localDay();
  const own = await readOwnRow(userId);
  const rows = await callRead('readBirthdayPlaces', () =>
    selectEvents(COLUMNS)
      .eq('status', 'published')
      .gte('event_date', today)
      .lte('event_date', addDays(today, daysUntil + DAYS_AFTER))
      .or(aroundHome(own))
      .order('event_date')
      .limit(200),
  );
  return rows && birthdayOrder(await eventsForViewer(userId, normalizeEvents(rows)), own ?? {});
}
