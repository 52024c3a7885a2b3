import { TrendingManager } from '../../../data/ranking/trendingManager';
import { readListed } from '../../../eventkit/reads';
import { Block } from '../Block';
import { useExploreShared } from '../exploreContext';
import { Room, TileRow } from '../TileRow';
import { useLastShown } from '../useLastShown';

/** Events that gain people faster than in the days before. */
export function Rising() {
  const { turn, standing } = useExploreShared();
  const { state, value } = useLastShown(
    'rising',
    () => readListed(() => TrendingManager.fetchRising(12)),
    turn,
  );
  const events = standing(value);
  if (!events.length) return state === 'loading' ? <Room /> : null;
  return (
    <Block title="📈 Rising Now">
      <TileRow label="Rising now" events={events} showsDay />
    </Block>
  );
}
