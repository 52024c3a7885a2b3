import { isNamed } from '../../core/text/isNamed';
import { TUTORIAL_CATEGORIES, TUTORIALS, type Tutorial } from '../../shell/tutorials/tutorials';

export const ALL = 'All';

/** How each category looks. */
const LOOKS: Record<string, { icon: string; color: string }> = {
  'Tune In': { icon: 'zap', color: '#00f2ff' },
  'Vuv Uvod & Zuzez': { icon: 'home', color: '#ef4444' },
  'Rovor & Discover': { icon: 'compass', color: '#f59e0b' },
  'Rera Vode & Identity': { icon: 'user', color: '#06b6d4' },
  'Biz Hub & Missions': { icon: 'briefcase', color: '#f59e0b' },
  'Lineup & Pings': { icon: 'calendar', color: '#10b981' },
  Reels: { icon: 'film', color: '#ec4899' },
  'Social & Connections': { icon: 'users', color: '#8b5cf6' },
  'Event Management': { icon: 'settings', color: '#00f2ff' },
};
const PLAIN = { icon: 'grid', color: '#00f2ff' };

export const lookOf = (category: string) => (Object.hasOwn(LOOKS, category) ? LOOKS[category] : PLAIN);

export interface Shelf {
  category: string;
  tutorials: Tutorial[];
}

/** The tutorials of a category (or of all) that a search finds, by category; those without a chip come last. */
export function shelvesOf(category: string, search: string, table: readonly Tutorial[] = TUTORIALS): Shelf[] {
  const found = table.filter(
    (one) => (category === ALL || one.category === category) && isNamed([one.title, one.category], search),
  );
  return [...new Set([...TUTORIAL_CATEGORIES, ...found.map((one) => one.category)])]
    .map((name) => ({ category: name, tutorials: found.filter((one) => one.category === name) }))
    .filter(({ tutorials }) => tutorials.length > 0);
}

/** In whole percent. */
export const shareOf = (done: number, total: number) => (total ? Math.round((done / total) * 100) : 0);
