import type { PastTouchDown } from '../../data/progress/pastTouchDowns';
import { type CountedName, countNames, withoutMissing } from './counting';

export const REGULAR_MIN_VISITS = 3;
export const GLOBETROTTER_MIN_CITIES = 3;

export interface VibePassport {
  totalTouchDowns: number;
  venues: CountedName[];
  cities: CountedName[];
  scenes: CountedName[];
  regulars: CountedName[];
  badges: { key: string; label: string }[];
}

const rankByCount = (names: unknown[]): CountedName[] =>
  [...countNames(names.map((name) => (typeof name === 'string' ? name.trim() : '')))]
    .map(([name, count]) => ({ name, count }))
    .sort((a, b) => b.count - a.count || a.name.localeCompare(b.name));

/** Returns visited venues, cities and scenes, most visited first. */
export function buildVibePassport(nights: readonly (PastTouchDown | null)[] = []): VibePassport {
  const entries = withoutMissing(nights);
  const totalTouchDowns = Array.isArray(nights) ? nights.length : 0;
  const venues = rankByCount(entries.map(({ venue_name }) => venue_name));
  const cities = rankByCount(entries.map(({ city }) => city));
  const badges = [];
  if (totalTouchDowns > 0) badges.push({ key: 'first_touchdown', label: 'First Touch Down' });
  if (cities.length >= GLOBETROTTER_MIN_CITIES)
    badges.push({ key: 'globetrotter', label: `Globetrotter · ${cities.length} cities` });
  return {
    totalTouchDowns,
    venues,
    cities,
    scenes: rankByCount(entries.map(({ category }) => category)),
    regulars: venues.filter(({ count }) => count >= REGULAR_MIN_VISITS),
    badges,
  };
}
