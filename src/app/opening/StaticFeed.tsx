import { View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { TrendingItem } from '../../data/ranking/trendingList';
import type { CardEvent } from '../../eventkit/card/props';
import { FeedBar } from '../../feed/FeedBar';
import { FeedHeader } from '../../feed/FeedHeader';
import { FloatingFeedButtons } from '../../feed/FloatingFeedButtons';
import { feedColumnLayoutOf, hasRoomForFloatingButtons } from '../../feed/feedColumnLayout';
import {
  FeedContext,
  type FeedContextValue,
  StripsContext,
  type StripsContextValue,
} from '../../feed/feedContext';
import { INITIAL_FILTER } from '../../feed/feedFilter';
import { buildFeedRows } from '../../feed/feedRows';
import { visibleStrips } from '../../feed/feedStrips';
import { renderFeedRow } from '../../feed/renderFeedRow';
import type { FeedController } from '../../feed/useFeed';
import type { FeedSlotProps } from '../../shell/slots';
import { TabBar } from '../../shell/TabBar';
import { tabBarHeight } from '../../shell/tabBarHeight';
import { useColors } from '../../theme';
import { ColumnWidthContext } from '../../ui/Column';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { ScreenContainer } from '../../ui/ScreenContainer';
import { useWindow } from '../../ui/useWindow';
import { StaticProviders } from './StaticProviders';

const noop = () => {};

export const LIST_ID = 'opening-list';

interface StaticFeedProps {
  userId: string | null;
  /** All events of the feed. Only the first `cards` rows are rendered. */
  events: CardEvent[];
  cards: number;
  hasMore: boolean;
  trending: TrendingItem[];
  /** Text about nearby events that are hidden because of their age limit. */
  hiddenSoon: string | null;
}

/** Renders the home feed for narrow windows as static HTML, before the app runs. */
export function StaticFeed(props: StaticFeedProps) {
  return (
    <StaticProviders userId={props.userId}>
      <Screen {...props} />
    </StaticProviders>
  );
}

function Screen({ userId, events, cards, hasMore, trending, hiddenSoon }: StaticFeedProps) {
  const colors = useColors();
  const window = useWindow();
  const { top, bottom } = useSafeAreaInsets();
  const height = window.height - top - tabBarHeight(bottom);
  const space = feedColumnLayoutOf({ width: window.width, height }, top);
  const feed = {
    userId,
    filter: INITIAL_FILTER,
    text: '',
    shown: events,
    hiddenSoon,
    list: { busy: null, hasMore },
  } as unknown as FeedController;
  const section = { userId } as FeedSlotProps;
  const shared = { userId, handlers: {}, space } as unknown as FeedContextValue;
  const strips = {
    stripProps: { section, people: null },
    feed,
    trending: { rows: trending },
  } as unknown as StripsContextValue;
  const rows = buildFeedRows(events, visibleStrips(INITIAL_FILTER, '', userId, false), {
    isComplete: !hasMore,
  });
  return (
    <View style={{ flex: 1, backgroundColor: colors.background }}>
      <View style={{ flex: 1 }}>
        <ScreenContainer background={<LiquidBackground intensity={0.9} />}>
          <View style={{ flex: 1 }}>
            <StripsContext value={strips}>
              <FeedContext value={shared}>
                <ColumnWidthContext value={space.width}>
                  <FeedBar
                    feed={feed}
                    section={section}
                    space={space}
                    isOverCards={false}
                    isScrollingDown={false}
                  />
                  <View id={LIST_ID} style={{ flex: 1, overflowY: 'auto' } as ViewStyle}>
                    <View style={{ width: space.width, marginLeft: space.left }}>
                      <FeedHeader
                        feed={feed}
                        space={space}
                        layout="list"
                        onToggleLayout={noop}
                        onRoulette={noop}
                        onPathMap={noop}
                      />
                    </View>
                    {rows.slice(0, cards).map((row) => (
                      <View key={row.key}>{renderFeedRow(row)}</View>
                    ))}
                  </View>
                </ColumnWidthContext>
              </FeedContext>
            </StripsContext>
          </View>
          <FloatingFeedButtons
            isVisible={hasRoomForFloatingButtons(space)}
            isBelowSideColumn={false}
            isScrolledFar={false}
            pinned={0}
            onScrollToTop={noop}
            onOpenJourney={noop}
          />
        </ScreenContainer>
      </View>
      <TabBar currentTab="feed" onTabChange={noop} />
    </View>
  );
}
