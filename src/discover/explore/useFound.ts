/*
 * Reads the coming events for a narrowing and puts those events from `happening` that belong to it
 * in front. The second list is taken from `standing(value)`, and the result is built anew on each
 * render.
 */
import { useRead } from '../../data/kit/useRead';
import { TrendingManager } from '../../data/ranking/trendingManager';
import type { Event } from '../../data/records';
import { readListed } from '../../eventkit/reads';
import { useExploreShared } from './exploreContext';
import { belongsTo, type Narrowing, wantedBy } from './narrowing';

/** The events of a choice: what is happening now at once, then all that is coming. */
export function useFound(narrowing: Narrowing, happening: readonly Event[]) {
  const { turn, standing } = useExploreShared();
  const { state, value, reload } = useRead(
    JSON.stringify(narrowing),
    () => {
      const { categories, sports } = wantedBy(narrowing);
      return readListed(() => TrendingManager.fetchComing(categories, sports));
    },
    String(turn),
  );
  const first = happening.filter(belongsTo(narrowing));
  // An event in both lists keeps its earlier place: with a and b happening and b and c read, the
  // result is a, b, c.
  const known = new Set(first.map(({ id }) => id));
  const events = [...first, ...standing(value).filter(({ id }) => !known.has(id))];
  return { state, events, reload };
}
