import { inKm } from '../../core/text/grouped';
import { getIcon } from '../map/categoryMarks';

/** The categories to narrow by; in lower case they are the keys of the feed's filters. */
export const SCOUT_CATEGORIES = [
  'All',
  'Music',
  'Nightlife',
  'Party',
  'Festival',
  'Comedy',
  'Art',
  'Tech',
  'Esports',
  'Gaming',
  'Sport',
  'Food',
  'Wellness',
  'Fashion',
  'Film',
  'Dance',
  'Business',
  'Culture',
] as const;

export type ScoutCategory = (typeof SCOUT_CATEGORIES)[number];

export const categoryOptions = SCOUT_CATEGORIES.map((label) => ({
  key: label,
  label,
  ...(label !== 'All' && { icon: getIcon(label), material: true }),
}));

/** From here on nothing is too far. */
export const CITY_WIDE = 100_000;
/** How far one looks at first, once it is known from where. */
export const FIRST_KM = 50;
const WIDEST_KM = 500;

export const SCOUT_RADII = [1, 5, 10, 25, 50, 100, CITY_WIDE] as const;

export const isCityWide = (km: number) => km >= CITY_WIDE;
export const isOwnRadius = (km: number) => !isCityWide(km) && !SCOUT_RADII.some((preset) => preset === km);
export const radiusLabel = (km: number) => (isCityWide(km) ? 'City-wide' : inKm(km));

/** A typed radius in whole kilometres; null when it says none. */
export function typedRadius(text: string): number | null {
  const km = Math.round(Number(text.replace(',', '.')));
  return km > 0 ? Math.min(km, WIDEST_KM) : null;
}

/** What stands in the place of a number that nobody knows yet. */
export const FINDING = ['', 'Finding events around you…'] as const;

/** "38 events within 5 km", in its two halves. */
export function countLine(total: number, radiusKm: number, anywhere: string) {
  const place = isCityWide(radiusKm) ? anywhere : `within ${inKm(radiusKm)}`;
  return [String(total), `${total === 1 ? 'event' : 'events'} ${place}`] as const;
}
