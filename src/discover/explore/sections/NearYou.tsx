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

/** Returns the events around the viewer, the nearest of today first; `order` as for `useRowOrder`. */
export function useNearYou(
  { place, turn, standing }: Pick<ExploreShared, 'place' | 'turn' | 'standing'>,
  above: readonly string[],
  order: Parameters<typeof useRowOrder>[2],
) {
  const { state, value, reload } = useLastShown(
    place ? 'nearby' : 'nowhere',
    async () =>
      place ? readListed(() => DiscoveryManager.findNearbyEvents(place.lat, place.lon, RADIUS_KM)) : [],
    place ? `${turn} ${place.lat},${place.lon}` : '',
  );
  const all = standing(value);
  const events = useRowOrder(all.slice(0, SHOWN), above, order);
  return {
    total: all.length,
    events,
    hasFailed: state === 'error' && !all.length,
    isLoading: !events.length && (all.length > 0 || state === 'loading'),
    reload,
  };
}

/** Events around the viewer; nothing while their position is unknown. */
export function NearYou({ near }: { near: ReturnType<typeof useNearYou> }) {
  const { place } = useExploreShared();
  const { events, total, hasFailed, isLoading, reload } = near;
  if (!place || !(events.length || hasFailed || isLoading)) return null;
  const shownTotal = total < MOST ? total : `${MOST}+`;
  const count = total ? `${shownTotal} yolv${total === 1 ? '' : 's'}` : undefined;
  return (
    <Block title="Near You" count={count} onRetry={hasFailed ? reload : undefined}>
      {events.length ? <TileRow label="Near you" events={events} /> : isLoading && <TileShapes />}
    </Block>
  );
}
