import { withKmUnit } from '../../core/text/numbers';
import { getIcon } from '../map/categoryIcons';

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

export const SCOUT_CATEGORY_OPTIONS = SCOUT_CATEGORIES.map((label) => ({
  key: label,
  label,
  ...(label !== 'All' && { icon: getIcon(label), material: true }),
}));

/** From here on nothing is too far. */
export const CITY_WIDE_KM = 100_000;
/** How far one looks at first, once it is known from where. */
export const DEFAULT_RADIUS_KM = 50;
const MAX_RADIUS_KM = 500;

export const SCOUT_RADII = [1, 5, 10, 25, 50, 100, CITY_WIDE_KM] as const;

export const isCityWide = (km: number) => km >= CITY_WIDE_KM;
export const isCustomRadius = (km: number) => !isCityWide(km) && !SCOUT_RADII.some((preset) => preset === km);
export const radiusLabel = (km: number) => (isCityWide(km) ? 'City-wide' : withKmUnit(km));

/** A typed radius in whole kilometres; null when it says none. */
export function parseRadius(text: string): number | null {
  const km = Math.round(Number(text.replace(',', '.')));
  return km > 0 ? Math.min(km, MAX_RADIUS_KM) : null;
}

/** What stands in the place of a number that nobody knows yet. */
export const LOADING_CAPTION = ['', 'Finding events around you…'] as const;

/** "38 events within 5 km", in its two halves. */
export function eventCountCaption(total: number, radiusKm: number, anywhere: string) {
  const areaText = isCityWide(radiusKm) ? anywhere : `within ${withKmUnit(radiusKm)}`;
  return [String(total), `${total === 1 ? 'event' : 'events'} ${areaText}`] as const;
}
