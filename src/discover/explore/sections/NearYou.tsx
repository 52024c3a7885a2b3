import { DiscoveryManager } from '../../../data/ranking/discoveryManager';
import { readListed } from '../../../eventkit/reads';
import { Block } from '../Block';
import { useExploreShared } from '../exploreContext';
import { TileRow, TileShapes } from '../TileRow';
import { useLastShown } from '../useLastShown';

const RADIUS_KM = 50;
const SHOWN = 8;
/** No more are read. */
const MOST = 40;

/** Events around the viewer: the nearest of today, then of later days. */
export function NearYou() {
  const { place } = useExploreShared();
  return place && <Around key={`${place.lat},${place.lon}`} lat={place.lat} lon={place.lon} />;
}

function Around({ lat, lon }: { lat: number; lon: number }) {
  const { turn, standing } = useExploreShared();
  const { state, value, reload } = useLastShown(
    'nearby',
    () => readListed(() => DiscoveryManager.findNearbyEvents(lat, lon, RADIUS_KM)),
    turn,
  );
  const events = standing(value);
  if (!events.length && state === 'ready') return null;
  const total = events.length < MOST ? events.length : `${MOST}+`;
  const count = total ? `${total} yolv${total === 1 ? '' : 's'}` : undefined;
  return (
    <Block title="Near You" count={count} onRetry={state === 'error' && !events.length ? reload : undefined}>
      {events.length ? (
        <TileRow label="Near you" events={events.slice(0, SHOWN)} showsDay />
      ) : (
        state === 'loading' && <TileShapes />
      )}
    </Block>
  );
}
