/*
 * Combines events the caller already has with a read of upcoming ones, both narrowed by the same
 * filter. The running events are filtered during rendering, so they don't wait for the read.
 */
import { useRead } from '../../data/kit/useRead';
import { TrendingManager } from '../../data/ranking/trendingManager';
import type { Event } from '../../data/records';
import { readEventList } from '../../eventkit/eventReads';
import { useExploreContext } from './exploreContext';
import { categoriesOfExploreFilter, type ExploreFilter, matchesExploreFilter } from './exploreFilter';

/** Returns the events that match a filter: first those already loaded, then all upcoming ones. */
export function useMatchingEvents(filter: ExploreFilter, runningEvents: readonly Event[]) {
  const { refreshKey, onlyListed } = useExploreContext();
  // Filters with equal fields in the same order give the same text, even if they are different
  // objects.
  const { state, value, reload } = useRead(
    JSON.stringify(filter),
    () => {
      const { categories, sports } = categoriesOfExploreFilter(filter);
      return readEventList(() => TrendingManager.fetchComing(categories, sports));
    },
    String(refreshKey),
  );
  const first = runningEvents.filter(matchesExploreFilter(filter));
  const knownIds = new Set(first.map(({ id }) => id));
  // With running events a, b and loaded ones b, c, this gives a, b, c.
  const events = [...first, ...onlyListed(value).filter(({ id }) => !knownIds.has(id))];
  return { state, events, reload };
}
