import { DiscoveryManager } from '../../../data/ranking/discoveryManager';
import { readListed } from '../../../eventkit/reads';
import { Block } from '../Block';
import { type ExploreShared, useExploreShared } from '../exploreContext';
import { TileRow, TileShapes } from '../TileRow';
import { useLastShown } from '../useLastShown';
import { useRowOrder } from '../useRowOrder';

const RADIUS_KM = 50;
const SHOWN = 8;
/** No more are read. */
const MOST = 40;

/**
 * Returns the events around the viewer, the nearest of today first. `above`: the featured event, undefined while it
 * loads; the row waits for it.
 */
export function useNearYou(
  {
    place,
    turn,
    standing,
    isRefreshing,
  }: Pick<ExploreShared, 'place' | 'turn' | 'standing' | 'isRefreshing'>,
  above: readonly string[] | undefined,
) {
  const { state, value, reload } = useLastShown(
    place ? 'nearby' : 'nowhere',
    async () =>
      place ? readListed(() => DiscoveryManager.findNearbyEvents(place.lat, place.lon, RADIUS_KM)) : [],
    place ? `${turn} ${place.lat},${place.lon}` : '',
  );
  const events = above ? standing(value) : [];
  return {
    total: events.length,
    events: useRowOrder(events.slice(0, SHOWN), above ?? [], isRefreshing),
    state: above ? state : ('loading' as const),
    isLoading: !above || (state === 'loading' && !value),
    reload,
  };
}

/** Events around the viewer; nothing while their position is unknown. */
export function NearYou({ near }: { near: ReturnType<typeof useNearYou> }) {
  const { place } = useExploreShared();
  const { state, events, total, reload } = near;
  if (!place || (!total && state === 'ready')) return null;
  const shownTotal = total < MOST ? total : `${MOST}+`;
  const count = total ? `${shownTotal} yolv${total === 1 ? '' : 's'}` : undefined;
  return (
    <Block title="Near You" count={count} onRetry={state === 'error' && !total ? reload : undefined}>
      {total ? <TileRow label="Near you" events={events} /> : state === 'loading' && <TileShapes />}
    </Block>
  );
}
