import { readOwnRow } from '../../core/backend/ownRow';
import { callRead } from '../../core/backend/requests';
import { GeoUtils } from '../../core/geo';
import { addDays, localDay } from '../../core/time/time';
import { selectEvents } from '../../data/events/feeds/eventQuery';
import { normalizeEvents } from '../../data/events/normalizeEvent';
import type { Event } from '../../data/records';
import { eventsForViewer } from '../viewer';

/** From so many days before on. */
export const BIRTHDAY_LEAD_DAYS = 40;
const DAYS_AFTER = 3;
const NEAR_KM = 60;
const SHOWN = 12;
const COLUMNS =
  'id, author_id, title, description, category, min_age, city, lat, lon, event_date, cover_url, media';
const PARTY = ['nightlife', 'music', 'food', 'dance', 'party', 'market', 'art'];

type Place = { lat?: number | null; lon?: number | null };

/** Null when either of them has no position; 0 stands for none. */
const kmBetween = (one: Place, other: Place) =>
  one.lat && one.lon && other.lat && other.lon
    ? GeoUtils.getDistance(one.lat, one.lon, other.lat, other.lon)
    : null;

/** What suits a birthday: near, parties first, then the nearest. */
export function birthdayOrder<E extends Place & { category?: string | null }>(
  events: readonly E[],
  home: Place,
) {
  const rank = ({ category }: E) => (PARTY.includes(category?.toLowerCase() ?? '') ? 0 : 1);
  return events
    .map((event) => ({ event, km: kmBetween(home, event) ?? Number.MAX_VALUE }))
    .filter(({ km }) => km <= NEAR_KM || km === Number.MAX_VALUE)
    .sort((a, b) => rank(a.event) - rank(b.event) || a.km - b.km)
    .slice(0, SHOWN)
    .map(({ event }) => event);
}

/** Where to celebrate until a few days after the birthday; undefined when it could not be read. */
export async function readBirthdayPlaces(userId: string, daysUntil: number): Promise<Event[] | undefined> {
  const today = localDay();
  const [own, rows] = await Promise.all([
    readOwnRow(userId),
    callRead('readBirthdayPlaces', () =>
      selectEvents(COLUMNS)
        .eq('status', 'published')
        .gte('event_date', today)
        .lte('event_date', addDays(today, daysUntil + DAYS_AFTER))
        .order('event_date')
        .limit(200),
    ),
  ]);
  return rows && birthdayOrder(await eventsForViewer(userId, normalizeEvents(rows)), own ?? {});
}
