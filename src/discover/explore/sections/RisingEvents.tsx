import { TrendingManager } from '../../../data/ranking/trendingManager';
import { readEventList } from '../../../eventkit/eventReads';
import { EventTileRow, TileRowSkeleton } from '../EventTileRow';
import { ExploreBlock } from '../ExploreSectionBlock';
import { useExploreContext } from '../exploreContext';
import { useReadWithOfflineCopy } from '../useReadWithOfflineCopy';
import { useStableRowOrder } from '../useStableRowOrder';

/**
 * Events that gain more RSVPs and vibes than in the days before. `idsAbove` contains the events shown further
 * up.
 */
export function RisingEvents({ idsAbove }: { idsAbove: readonly string[] }) {
  const { refreshKey, onlyListed, isRefreshing } = useExploreContext();
  const { state, value } = useReadWithOfflineCopy(
    'rising',
    () => readEventList(() => TrendingManager.fetchRising(12)),
    refreshKey,
  );
  const events = useStableRowOrder(onlyListed(value), idsAbove, { isRefreshing });
  if (!events.length && state !== 'loading') return null;
  return (
    <ExploreBlock title="📈 Rising Now">
      {events.length ? <EventTileRow label="Rising now" events={events} /> : <TileRowSkeleton />}
    </ExploreBlock>
  );
}
