import { matchesName } from '../../core/text/matchesName';
import { TUTORIAL_CATEGORIES, TUTORIALS, type Tutorial } from '../../shell/tutorials/tutorials';

export const ALL_TUTORIALS = 'All';

const CATEGORY_STYLES: Record<string, { icon: string; color: string }> = {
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
const DEFAULT_CATEGORY_STYLE = { icon: 'grid', color: '#00f2ff' };

export const categoryStyleOf = (category: string) =>
  Object.hasOwn(CATEGORY_STYLES, category) ? CATEGORY_STYLES[category] : DEFAULT_CATEGORY_STYLE;

export interface TutorialGroup {
  category: string;
  tutorials: Tutorial[];
}

/** Returns the matching tutorials by category; categories without a filter chip come last. */
export function groupTutorials(
  category: string,
  search: string,
  table: readonly Tutorial[] = TUTORIALS,
): TutorialGroup[] {
  const matches = table.filter(
    (tutorial) =>
      (category === ALL_TUTORIALS || tutorial.category === category) &&
      matchesName([tutorial.title, tutorial.category], search),
  );
  return [...new Set([...TUTORIAL_CATEGORIES, ...matches.map((tutorial) => tutorial.category)])]
    .map((name) => ({ category: name, tutorials: matches.filter((tutorial) => tutorial.category === name) }))
    .filter(({ tutorials }) => tutorials.length > 0);
}

export const toPercentage = (done: number, total: number) => (total ? Math.round((done / total) * 100) : 0);
