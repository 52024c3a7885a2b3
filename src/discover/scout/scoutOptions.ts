import { withKmUnit } from '../../core/text/numbers';
import { getIcon } from '../map/categoryIcons';

/** Categories to filter by. In lower case, they are the keys of the feed filters. */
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

/** From this radius, distance is unlimited. */
export const CITY_WIDE_KM = 100_000;
/** Default radius once the position is known. */
export const DEFAULT_RADIUS_KM = 50;
const MAX_RADIUS_KM = 500;

export const SCOUT_RADII = [1, 5, 10, 25, 50, 100, CITY_WIDE_KM] as const;

export const isCityWide = (km: number) => km >= CITY_WIDE_KM;
export const isCustomRadius = (km: number) => !isCityWide(km) && !SCOUT_RADII.some((preset) => preset === km);
export const radiusLabel = (km: number) => (isCityWide(km) ? 'City-wide' : withKmUnit(km));

/** Returns a typed radius in whole kilometres, or null if invalid. */
export function parseRadius(text: string): number | null {
  const km = Math.round(Number(text.replace(',', '.')));
  return km > 0 ? Math.min(km, MAX_RADIUS_KM) : null;
}

/** Shown until the number of events is known. */
export const LOADING_CAPTION = ['', 'Finding events around you…'] as const;

/** Returns the number and the rest of "38 events within 5 km" separately, so that they can be styled. */
export function eventCountCaption(total: number, radiusKm: number, anywhere: string) {
  const areaText = isCityWide(radiusKm) ? anywhere : `within ${withKmUnit(radiusKm)}`;
  return [String(total), `${total === 1 ? 'event' : 'events'} ${areaText}`] as const;
}
