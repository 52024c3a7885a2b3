import { fetchTrending } from '../../../data/ranking/trendingList';
import { openEventById } from '../../../shell/openEventById';
import { GUTTER } from '../../../theme';
import { Rail } from '../../../ui/Rail';
import { Block } from '../Block';
import { useExploreShared } from '../exploreContext';
import { TileShapes } from '../TileRow';
import { TrendingCard } from '../TrendingCard';
import { useLastShown } from '../useLastShown';

const SHOWN = 6;

/** What everybody talks about. */
export function Trending() {
  const { turn, size, standing } = useExploreShared();
  const { state, value = [] } = useLastShown('trending', () => fetchTrending(8), turn);
  const rows = standing(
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
    <Block title="Trending">
      {rows.length ? (
        <Rail label="Trending" bleed={GUTTER}>
          {rows.slice(0, SHOWN).map((row, at) => (
            <TrendingCard
              key={row.event_id}
              row={row}
              leads={at < 3}
              size={size.tile}
              onPress={() => void openEventById(row.event_id)}
            />
          ))}
        </Rail>
      ) : (
        <TileShapes />
      )}
    </Block>
  );
}
