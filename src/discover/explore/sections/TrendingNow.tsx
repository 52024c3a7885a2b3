import { fetchTrending } from '../../../data/ranking/trendingList';
import { openEventById } from '../../../shell/openEventById';
import { GUTTER } from '../../../theme';
import { Rail } from '../../../ui/Rail';
import { TileRowSkeleton } from '../EventTileRow';
import { ExploreBlock } from '../ExploreSectionBlock';
import { useExploreContext } from '../exploreContext';
import { TrendingCard } from '../TrendingCard';
import { useReadWithOfflineCopy } from '../useReadWithOfflineCopy';

const MAX_ITEMS = 6;

export function TrendingNow() {
  const { refreshKey, size, onlyListed } = useExploreContext();
  const { state, value = [] } = useReadWithOfflineCopy('trending', () => fetchTrending(8), refreshKey);
  const rows = onlyListed(
    value.map(({ event_date = null, event_time = null, end_date = null, end_time = null, ...row }) => ({
      ...row,
      id: row.event_id,
      event_date,
      event_time,
      end_date,
      end_time,
    })),
  );
  if (!rows.length && state !== 'loading') return null;
  return (
    <ExploreBlock title="Trending">
      {rows.length ? (
        <Rail label="Trending" bleed={GUTTER}>
          {rows.slice(0, MAX_ITEMS).map((row, index) => (
            <TrendingCard
              key={row.event_id}
              row={row}
              isTopThree={index < 3}
              size={size.tile}
              onPress={() => void openEventById(row.event_id)}
            />
          ))}
        </Rail>
      ) : (
        <TileRowSkeleton />
      )}
    </ExploreBlock>
  );
}
