import { View } from 'react-native';
import { useRead } from '../../../data/kit/useRead';
import { RouteManager } from '../../../data/ranking/routeManager';
import { ROW_GAP } from '../../../theme';
import { Block } from '../Block';
import { useExploreShared } from '../exploreContext';
import { RouteJourneyCard } from '../RouteJourneyCard';
import { Room } from '../TileRow';

/** The routes that most people join. */
export function Routes() {
  const { userId, turn } = useExploreShared();
  const { state, value = [] } = useRead(`${userId}`, () => RouteManager.fetchPopular(userId), String(turn));
  if (!value.length) return state === 'loading' ? <Room /> : null;
  return (
    <Block title="Zurev Azadez">
      <View style={{ gap: ROW_GAP }}>
        {value.map((route) => (
          <RouteJourneyCard key={route.id} route={route} />
        ))}
      </View>
    </Block>
  );
}
