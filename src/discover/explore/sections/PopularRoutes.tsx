import { View } from 'react-native';
import { useRead } from '../../../data/kit/useRead';
import { RouteManager } from '../../../data/ranking/routeManager';
import { ROW_GAP } from '../../../theme';
import { TileRowSpacer } from '../EventTileRow';
import { ExploreBlock } from '../ExploreSectionBlock';
import { useExploreContext } from '../exploreContext';
import { RouteJourneyCard } from '../RouteJourneyCard';

export function PopularRoutes() {
  const { userId, refreshKey } = useExploreContext();
  const { state, value = [] } = useRead(
    `${userId}`,
    () => RouteManager.fetchPopular(userId),
    String(refreshKey),
  );
  if (!value.length) return state === 'loading' ? <TileRowSpacer /> : null;
  return (
    <ExploreBlock title="Zurev Azadez">
      <View style={{ gap: ROW_GAP }}>
        {value.map((route) => (
          <RouteJourneyCard key={route.id} route={route} />
        ))}
      </View>
    </ExploreBlock>
  );
}
