import { TrendingManager } from '../../../data/ranking/trendingManager';
import { Block } from '../Block';
import { useExploreShared } from '../exploreContext';
import { TileRow } from '../TileRow';
import { useLastShown } from '../useLastShown';

/** Events that gain people faster than in the days before. */
export function Rising() {
  const { turn, standing } = useExploreShared();
  const { value } = useLastShown('rising', () => TrendingManager.fetchRising(12), turn);
  const events = standing(value);
  if (!events.length) return null;
  return (
    <Block title="📈 Rising Now">
      <TileRow label="Rising now" events={events} />
    </Block>
  );
}
