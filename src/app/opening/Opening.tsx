import { View, type ViewStyle } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import type { TrendingItem } from '../../data/ranking/trendingManager';
import type { CardEvent } from '../../eventkit/card/props';
import { FeedButtons } from '../../feed/FeedButtons';
import { FeedHeader } from '../../feed/FeedHeader';
import { FeedRow } from '../../feed/FeedRow';
import { FeedContext, type FeedShared } from '../../feed/feedContext';
import { feedSpace } from '../../feed/feedSpace';
import { OPENING_FILTER } from '../../feed/filter';
import { ListTitle } from '../../feed/ListTitle';
import type { Feed } from '../../feed/useFeed';
import { IDENTITY_MODES } from '../../shell/identity/modes';
import { IdentityContext, type IdentityState } from '../../shell/identity/useIdentity';
import { AuthContext, type AuthState } from '../../shell/session/useAuth';
import type { FeedSection } from '../../shell/slots';
import { TabBar } from '../../shell/TabBar';
import { ThemeProvider, useRoles } from '../../theme';
import { ColumnWidth } from '../../ui/Column';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { Page } from '../../ui/Page';
import { readInsets } from '../../ui/readInsets.web';
import { useWindow } from '../../ui/useWindow';

const nothing = () => {};

/** The part that scrolls. */
export const LIST = 'opening-list';

interface Given {
  userId: string | null;
  /** All that the feed will show; as many as `cards` are drawn. */
  events: CardEvent[];
  cards: number;
  hasMore: boolean;
  trending: TrendingItem[];
}

/** The home feed of a narrow window as it stands before anything in it works. */
export function Opening(given: Given) {
  const { userId } = given;
  const auth = { user: userId && { id: userId } } as AuthState;
  const identity = { identityMode: 'public', modeConfig: IDENTITY_MODES.public } as IdentityState;
  return (
    <ThemeProvider>
      <AuthContext value={auth}>
        <IdentityContext value={identity}>
          <SafeAreaInsetsContext value={readInsets()}>
            <Screen {...given} />
          </SafeAreaInsetsContext>
        </IdentityContext>
      </AuthContext>
    </ThemeProvider>
  );
}

function Screen({ userId, events, cards, hasMore, trending }: Given) {
  const roles = useRoles();
  const space = feedSpace(useWindow().width);
  const column = { width: space.width, marginLeft: space.left };
  const feed = {
    userId,
    filter: OPENING_FILTER,
    text: '',
    list: { busy: null },
    trending: { rows: trending },
  } as unknown as Feed;
  const shared = {
    userId,
    handlers: {},
    ways: {},
    space,
  } as unknown as FeedShared;
  return (
    <View style={{ flex: 1, backgroundColor: roles.background }}>
      <View style={{ flex: 1 }}>
        <Page background={<LiquidBackground intensity={0.9} />}>
          <FeedContext value={shared}>
            <ColumnWidth value={space.width}>
              <View id={LIST} style={{ flex: 1, overflowY: 'auto' } as ViewStyle}>
                <View style={column}>
                  <FeedHeader
                    feed={feed}
                    space={space}
                    section={{ userId } as FeedSection}
                    layout="list"
                    onToggleLayout={nothing}
                    onRoulette={nothing}
                    onPathMap={nothing}
                    onTrendingPress={nothing}
                    onSeeAllTrending={nothing}
                  />
                  <ListTitle
                    count={events.length}
                    hasMore={hasMore}
                    isRefreshing={false}
                    onRefresh={nothing}
                    onPost={nothing}
                  />
                </View>
                {events.slice(0, cards).map((event, index) => (
                  <FeedRow key={event.id} event={event} index={index} />
                ))}
              </View>
            </ColumnWidth>
          </FeedContext>
          <FeedButtons
            isReading={false}
            isFarDown={false}
            pinned={0}
            onTop={nothing}
            onJourney={nothing}
            onPost={nothing}
          />
        </Page>
      </View>
      <TabBar currentTab="feed" onTabChange={nothing} />
    </View>
  );
}
