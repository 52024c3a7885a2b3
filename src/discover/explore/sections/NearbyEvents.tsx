import { DiscoveryManager } from '../../../data/ranking/discoveryManager';
import { readEventList } from '../../../eventkit/eventReads';
import { EventTileRow, TileRowSkeleton } from '../EventTileRow';
import { ExploreBlock } from '../ExploreSectionBlock';
import { type ExploreContextValue, useExploreContext } from '../exploreContext';
import { useReadWithOfflineCopy } from '../useReadWithOfflineCopy';
import { useStableRowOrder } from '../useStableRowOrder';

const RADIUS_KM = 50;
const MAX_SHOWN_EVENTS = 8;
/** The backend function `find_nearby_events` returns at most this many events. */
const MAX_LOADED_EVENTS = 40;

/** Returns events near the viewer, today's nearest first. `order` is passed to `useStableRowOrder`. */
export function useNearbyEvents(
  { place, refreshKey, onlyListed }: Pick<ExploreContextValue, 'place' | 'refreshKey' | 'onlyListed'>,
  idsAbove: readonly string[],
  order: Parameters<typeof useStableRowOrder>[2],
) {
  const { state, value, reload } = useReadWithOfflineCopy(
    place ? 'nearby' : 'nowhere',
    async () =>
      place ? readEventList(() => DiscoveryManager.findNearbyEvents(place.lat, place.lon, RADIUS_KM)) : [],
    place ? `${refreshKey} ${place.lat},${place.lon}` : '',
  );
  const all = onlyListed(value);
  const events = useStableRowOrder(all.slice(0, MAX_SHOWN_EVENTS), idsAbove, order);
  return {
    total: all.length,
    events,
    hasFailed: state === 'error' && !all.length,
    isLoading: !events.length && (all.length > 0 || state === 'loading'),
    reload,
  };
}

/** Shows nothing while the viewer's position is unknown. */
export function NearbyEvents({ nearbyEvents }: { nearbyEvents: ReturnType<typeof useNearbyEvents> }) {
  const { place } = useExploreContext();
  const { events, total, hasFailed, isLoading, reload } = nearbyEvents;
  if (!place || !(events.length || hasFailed || isLoading)) return null;
  const shownTotal = total < MAX_LOADED_EVENTS ? total : `${MAX_LOADED_EVENTS}+`;
  const count = total ? `${shownTotal} yolv${total === 1 ? '' : 's'}` : undefined;
  return (
    <ExploreBlock title="Near You" count={count} onRetry={hasFailed ? reload : undefined}>
      {events.length ? <EventTileRow label="Near you" events={events} /> : isLoading && <TileRowSkeleton />}
    </ExploreBlock>
  );
}
