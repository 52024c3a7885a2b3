import { categoriesOfFilter } from '../../data/events/feeds/categoryFilters';
import type { Event } from '../../data/records';
import { getCategoryLabel } from '../../eventkit/categories';
import { EXPLORE_MOODS } from './moods';

/** What the events are narrowed to: moods, or one category; among sport also one sport. */
export interface Narrowing {
  moods: readonly string[];
  category: string | null;
  sport: string | null;
}

export const WIDE: Narrowing = { moods: [], category: null, sport: null };

const SPORT = 'sport';
export const showsSports = ({ moods, category }: Narrowing) => category === SPORT || moods.includes(SPORT);
export const isNarrowed = ({ moods, category }: Narrowing) => moods.length > 0 || !!category;

/** A sport never narrows out of sight. */
const settled = (next: Narrowing): Narrowing => (showsSports(next) ? next : { ...next, sport: null });

export const chooseMoods = ({ sport }: Narrowing, moods: readonly string[]) =>
  settled({ moods, category: null, sport });

export const chooseCategory = ({ sport }: Narrowing, key: string) =>
  key === 'all' ? WIDE : settled({ moods: [], category: key, sport });

/** "Hype & Chill Zuzez" */
export function titleOf({ moods, category }: Narrowing) {
  const names = category
    ? [getCategoryLabel(category)]
    : EXPLORE_MOODS.filter(({ key }) => moods.includes(key)).map(({ label }) => label);
  return names.length ? `${names.join(' & ')} Zuzez` : 'Happening Now';
}

/** What events are filed under, where a mood or a sport calls it something else. */
const FILED_AS: Record<string, readonly string[]> = {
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

const named = (name: string) => [name, ...(FILED_AS[name] ?? [])];
const filedUnder = (name: string) => named(name).flatMap((one) => [...(categoriesOfFilter(one) ?? [])]);

/** The categories and the names of the sport that an event needs one of. */
export function wantedBy({ moods, category, sport }: Narrowing) {
  const cats = EXPLORE_MOODS.filter(({ key }) => moods.includes(key)).flatMap((mood) => mood.cats);
  return {
    categories: [...new Set((category ? [category] : sport ? [SPORT] : cats).flatMap(filedUnder))],
    sports: sport ? named(sport) : null,
  };
}

type Kind = Pick<Event, 'category' | 'categories' | 'sport_type'>;

export function belongsTo(narrowing: Narrowing) {
  const { categories, sports } = wantedBy(narrowing);
  const [wanted, played] = [new Set(categories), new Set(sports)];
  return ({ category, categories: more, sport_type }: Kind) => {
    const keys = [category, ...(more ?? [])].map((key) => key?.toLowerCase() ?? '');
    return (
      (!wanted.size || keys.some((key) => wanted.has(key))) &&
      (!played.size || [sport_type ?? '', ...keys].some((key) => played.has(key)))
    );
  };
}
