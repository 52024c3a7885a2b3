import { categoriesOfFilter } from './categoryFilters';

/** Maps moods, sports and filter chips to the stored categories if their names differ. */
const CATEGORY_ALIASES: Record<string, readonly string[]> = {
  business: ['biz'],
  date: ['dating'],
  entertainment: ['comedy', 'film'],
  esports: ['esports_sport', 'gaming_tourney'],
  family: ['kids'],
  outdoor: ['camping', 'hiking', 'picnic', 'trailrunning', 'sunrise_hike', 'garden_party'],
  'pop-up': ['pop_up'],
  soccer: ['football'],
  social: ['dating'],
  tech: ['startup', 'coding', 'hackathon', 'ai', 'blockchain', 'cybersecurity', 'data_science', 'robotics'],
};

/** Returns the name together with its stored categories. */
export const withCategoryAliases = (name: string) => [name, ...(CATEGORY_ALIASES[name] ?? [])];
/** Returns all categories that a mood, a sport or a chip matches. */
export const categoriesOfName = (name: string) =>
  withCategoryAliases(name).flatMap((alias) => [...(categoriesOfFilter(alias) ?? [])]);

/** Returns the categories of a filter chip; null for "all", which applies no filter. */
export const categoriesOfChip = (name: string) => (name === 'all' ? null : new Set(categoriesOfName(name)));
