import { filedUnder, namesOf } from '../../data/events/feeds/filedUnder';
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

/** The categories and the names of the sport that an event needs one of. */
export function wantedBy({ moods, category, sport }: Narrowing) {
  const cats = EXPLORE_MOODS.filter(({ key }) => moods.includes(key)).flatMap((mood) => mood.cats);
  return {
    categories: [
      ...new Set((category && !sport ? [category] : sport ? [SPORT, sport] : cats).flatMap(filedUnder)),
    ],
    sports: sport ? namesOf(sport) : null,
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
