import { categoriesOfFilter } from './categoryFilters';

/** Categories under which events are stored, where a mood, a sport or a chip has another name for them. */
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

/** The name itself, and what it is stored as. */
export const withAliases = (name: string) => [name, ...(CATEGORY_ALIASES[name] ?? [])];
/** All categories that a mood, a sport or a chip finds. */
export const categoriesOfName = (name: string) =>
  withAliases(name).flatMap((alias) => [...(categoriesOfFilter(alias) ?? [])]);

/** The same as a set; null for "all", which narrows nothing. */
export const categoriesOfChip = (name: string) => (name === 'all' ? null : new Set(categoriesOfName(name)));
