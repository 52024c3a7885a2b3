import { TrendingManager } from '../../../data/ranking/trendingManager';
import { readListed } from '../../../eventkit/reads';
import { Block } from '../Block';
import { useExploreShared } from '../exploreContext';
import { TileRow, TileShapes } from '../TileRow';
import { useLastShown } from '../useLastShown';
import { useRowOrder } from '../useRowOrder';

/** Events that gain people faster than in the days before. `above`: the events shown further up. */
export function Rising({ above }: { above: readonly string[] }) {
  const { turn, standing, isRefreshing } = useExploreShared();
  const { state, value } = useLastShown(
    'rising',
    () => readListed(() => TrendingManager.fetchRising(12)),
    turn,
  );
  const events = useRowOrder(standing(value), above, { isRefreshing });
  if (!events.length && state !== 'loading') return null;
  return (
    <Block title="📈 Rising Now">
      {events.length ? <TileRow label="Rising now" events={events} /> : <TileShapes />}
    </Block>
  );
}
