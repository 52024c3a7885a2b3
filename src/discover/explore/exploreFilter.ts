import { categoriesOfName, withCategoryAliases } from '../../data/events/feeds/categoryAliases';
import type { Event } from '../../data/records';
import { getCategoryLabel } from '../../eventkit/categories';
import { EXPLORE_MOODS } from './moods';

/** Filter by moods or by one category, and optionally by one sport. */
export interface ExploreFilter {
  moods: readonly string[];
  category: string | null;
  sport: string | null;
}

export const NO_FILTER: ExploreFilter = { moods: [], category: null, sport: null };

const SPORT_KEY = 'sport';
export const includesSport = ({ moods, category }: ExploreFilter) =>
  category === SPORT_KEY || moods.includes(SPORT_KEY);
export const isFilterActive = ({ moods, category }: ExploreFilter) => moods.length > 0 || !!category;

/** Clears the sport if its filter row is no longer visible. */
const clearHiddenSport = (next: ExploreFilter): ExploreFilter =>
  includesSport(next) ? next : { ...next, sport: null };

export const withMoods = ({ sport }: ExploreFilter, moods: readonly string[]) =>
  clearHiddenSport({ moods, category: null, sport });

export const withCategory = ({ sport }: ExploreFilter, key: string) =>
  key === 'all' ? NO_FILTER : clearHiddenSport({ moods: [], category: key, sport });

/** Returns e.g. "Hype & Chill Zuzez". */
export function filterTitle({ moods, category }: ExploreFilter) {
  const names = category
    ? [getCategoryLabel(category)]
    : EXPLORE_MOODS.filter(({ key }) => moods.includes(key)).map(({ label }) => label);
  return names.length ? `${names.join(' & ')} Zuzez` : 'Happening Now';
}

/** Returns the filter's categories and sports. An event must match one of each. */
export function categoriesOfExploreFilter({ moods, category, sport }: ExploreFilter) {
  const cats = EXPLORE_MOODS.filter(({ key }) => moods.includes(key)).flatMap((mood) => mood.cats);
  return {
    categories: [
      ...new Set(
        (category && !sport ? [category] : sport ? [SPORT_KEY, sport] : cats).flatMap(categoriesOfName),
      ),
    ],
    sports: sport ? withCategoryAliases(sport) : null,
  };
}

type EventCategories = Pick<Event, 'category' | 'categories' | 'sport_type'>;

export function matchesExploreFilter(filter: ExploreFilter) {
  const { categories, sports } = categoriesOfExploreFilter(filter);
  const [categorySet, sportSet] = [new Set(categories), new Set(sports)];
  return ({ category, categories: more, sport_type }: EventCategories) => {
    const keys = [category, ...(more ?? [])].map((key) => key?.toLowerCase() ?? '');
    return (
      (!categorySet.size || keys.some((key) => categorySet.has(key))) &&
      (!sportSet.size || [sport_type ?? '', ...keys].some((key) => sportSet.has(key)))
    );
  };
}
