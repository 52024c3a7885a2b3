import { useRead } from '../../data/kit/useRead';
import { TrendingManager } from '../../data/ranking/trendingManager';
import type { Event } from '../../data/records';
import { readEventList } from '../../eventkit/eventReads';
import { useExploreContext } from './exploreContext';
import { categoriesOfExploreFilter, type ExploreFilter, matchesExploreFilter } from './exploreFilter';

/** Returns the events of a filter: first those already loaded, then all upcoming ones. */
export function useMatchingEvents(narrowing: ExploreFilter, happening: readonly Event[]) {
  const { refreshKey, onlyListed } = useExploreContext();
  const { state, value, reload } = useRead(
    JSON.stringify(narrowing),
    () => {
      const { categories, sports } = categoriesOfExploreFilter(narrowing);
      return readEventList(() => TrendingManager.fetchComing(categories, sports));
    },
    String(refreshKey),
  );
  const first = happening.filter(matchesExploreFilter(narrowing));
  const knownIds = new Set(first.map(({ id }) => id));
  const events = [...first, ...onlyListed(value).filter(({ id }) => !knownIds.has(id))];
  return { state, events, reload };
}
