import { View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { TrendingItem } from '../../data/ranking/trendingList';
import type { CardEvent } from '../../eventkit/card/props';
import { drawRow } from '../../feed/drawRow';
import { FeedBar } from '../../feed/FeedBar';
import { FeedButtons } from '../../feed/FeedButtons';
import { FeedHeader } from '../../feed/FeedHeader';
import { FeedContext, type FeedShared, StripsContext, type StripsShared } from '../../feed/feedContext';
import { feedSpace, hasRoomBeside } from '../../feed/feedSpace';
import { OPENING_FILTER } from '../../feed/filter';
import { feedRows } from '../../feed/rows';
import { stripsFor } from '../../feed/strips';
import type { Feed } from '../../feed/useFeed';
import type { FeedSection } from '../../shell/slots';
import { TabBar } from '../../shell/TabBar';
import { tabBarHeight } from '../../shell/tabBarHeight';
import { useRoles } from '../../theme';
import { ColumnWidth } from '../../ui/Column';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { Page } from '../../ui/Page';
import { useWindow } from '../../ui/useWindow';
import { Around } from './Around';

const nothing = () => {};

/** The part that scrolls. */
export const LIST = 'opening-list';

interface OpeningProps {
  userId: string | null;
  /** All that the feed will show; as many rows of it as `cards` are drawn. */
  events: CardEvent[];
  cards: number;
  hasMore: boolean;
  trending: TrendingItem[];
  /** As the feed says it of hidden events near the viewer. */
  hiddenSoon: string | null;
}

/** The home feed of a narrow window as it stands before anything in it works. */
export function OpeningFeed(given: OpeningProps) {
  return (
    <Around userId={given.userId}>
      <Screen {...given} />
    </Around>
  );
}

function Screen({ userId, events, cards, hasMore, trending, hiddenSoon }: OpeningProps) {
  const roles = useRoles();
  const window = useWindow();
  const { top, bottom } = useSafeAreaInsets();
  const height = window.height - top - tabBarHeight(bottom);
  const space = feedSpace({ width: window.width, height }, top);
  const feed = {
    userId,
    filter: OPENING_FILTER,
    text: '',
    shown: events,
    hiddenSoon,
    list: { busy: null, hasMore },
  } as unknown as Feed;
  const section = { userId } as FeedSection;
  const shared = { userId, handlers: {}, space } as unknown as FeedShared;
  const strips = {
    given: { section, people: null },
    feed,
    trending: { rows: trending },
  } as unknown as StripsShared;
  const rows = feedRows(events, stripsFor(OPENING_FILTER, '', userId, false), {
    isWhole: !hasMore,
  });
  return (
    <View style={{ flex: 1, backgroundColor: roles.background }}>
      <View style={{ flex: 1 }}>
        <Page background={<LiquidBackground intensity={0.9} />}>
          <View style={{ flex: 1 }}>
            <StripsContext value={strips}>
              <FeedContext value={shared}>
                <ColumnWidth value={space.width}>
                  <FeedBar feed={feed} section={section} space={space} isOverCards={false} isAway={false} />
                  <View id={LIST} style={{ flex: 1, overflowY: 'auto' } as ViewStyle}>
                    <View style={{ width: space.width, marginLeft: space.left }}>
                      <FeedHeader
                        feed={feed}
                        space={space}
                        layout="list"
                        onToggleLayout={nothing}
                        onRoulette={nothing}
                        onPathMap={nothing}
                      />
                    </View>
                    {rows.slice(0, cards).map((row) => (
                      <View key={row.key}>{drawRow(row)}</View>
                    ))}
                  </View>
                </ColumnWidth>
              </FeedContext>
            </StripsContext>
          </View>
          <FeedButtons
            isBeside={hasRoomBeside(space)}
            isUnderColumn={false}
            isFarDown={false}
            pinned={0}
            onTop={nothing}
            onJourney={nothing}
          />
        </Page>
      </View>
      <TabBar currentTab="feed" onTabChange={nothing} />
    </View>
  );
}
