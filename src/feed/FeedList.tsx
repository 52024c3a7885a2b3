import { FlashList, type FlashListProps, type FlashListRef } from '@shopify/flash-list';
import { type ReactElement, type Ref, startTransition, useState } from 'react';
import {
  ActivityIndicator,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  StyleSheet,
  View,
} from 'react-native';
import { useStableHandlers } from '../core/hooks/useStableHandlers';
import { replaceStaticShell } from '../core/staticShell';
import { renderFormScrollView } from '../device/keyboard';
import { NetworkMonitor } from '../device/network/networkMonitor';
import { GUTTER, useColors } from '../theme';
import { InlineError } from '../ui/InlineError';
import { Lazy } from '../ui/lazyComponent';
import { listRowKeys } from '../ui/listRowKeys';
import { PullToRefresh } from '../ui/PullToRefresh';
import { useDomOrder } from '../ui/useDomOrder';
import { useHeaderAnchor } from '../ui/useHeaderAnchor';
import type { FeedColumnLayout } from './feedColumnLayout';
import { type Row, renderFeedRow } from './renderFeedRow';
import { TopLine } from './TopLine';
import { useDwellTime, VIEWABILITY_CONFIG } from './useDwellTime';
import type { FeedController } from './useFeed';
import type { FeedLayout } from './useFeedLayout';

const loadHiddenByAge = () => import('./HiddenByAgeNotice');
const loadOfflineNotice = () => import('./CachedFeedNotice');

/** Distance outside the viewport within which cards are rendered, once the first ones are visible. */
const RENDER_DISTANCE = 600;
const RENDER_MORE_DELAY_MS = 300;
/** Number of screens before the end at which the next page is requested, before the first scroll and after. */
const PREFETCH_SCREENS = { initial: 1, scrolled: 4 };
/** Render cards one by one at first, until the list knows how many fit. */
const INITIAL_RENDER_PROPS = { initialDrawBatchSize: 1 };

const renderItem = ({ item }: { item: Row }) => renderFeedRow(item);

/** Returns the type for recycling rows. Strips and the first card are never reused for other content. */
function rowTypeOf(row: Row) {
  if (row.kind === 'strip') return row.key;
  return row.kind === 'card' ? (row.event.match_card ? 'match' : 'media') : row.kind;
}

const FEED_ROW_KEYS = listRowKeys<Row>(({ key }) => key, rowTypeOf);

interface FeedListProps {
  ref: Ref<FlashListRef<Row>>;
  feed: FeedController;
  rows: Row[];
  layout: FeedLayout;
  space: FeedColumnLayout;
  /** True to keep the scroll position when cards are added above; false while the header is visible. */
  keepsScrollPosition: boolean;
  header: ReactElement;
  empty: ReactElement;
  onScroll: (event: NativeSyntheticEvent<NativeScrollEvent>) => void;
  listHandlers?: Partial<FlashListProps<Row>>;
}

/** Shows the feed as a list or grid with strips in between. */
export function FeedList({
  ref,
  feed,
  rows,
  layout,
  space,
  keepsScrollPosition,
  header,
  empty,
  listHandlers,
  ...handlers
}: FeedListProps) {
  const colors = useColors();
  const { shown: cards, list, userId } = feed;
  const recordViewable = useDwellTime(userId, cards[0]?.id);
  const onViewableItemsChanged = ({ viewableItems }: { viewableItems: { item?: Row }[] }) => {
    recordViewable(viewableItems);
    const visibleCards = viewableItems.flatMap(({ item }) => {
      if (!item || item.kind === 'strip') return [];
      return item.kind === 'tiles' ? item.events : item.event;
    });
    const last = visibleCards.at(-1);
    if (last) list.onReached(last.id);
  };
  const [renderDistance, setRenderDistance] = useState(0);
  const [hasScrolled, setHasScrolled] = useState(false);
  const renderAhead = () => startTransition(() => setRenderDistance(RENDER_DISTANCE));
  const stableHandlers = useStableHandlers({
    onViewableItemsChanged,
    onScroll(event: NativeSyntheticEvent<NativeScrollEvent>) {
      if (!renderDistance) renderAhead();
      if (!hasScrolled) startTransition(() => setHasScrolled(true));
      handlers.onScroll(event);
    },
    onEndReached: list.loadMore,
  });
  const anchor = useHeaderAnchor();
  useDomOrder(anchor, layout);
  const [topLine, setTopLine] = useState<string | null>(null);
  /** The grid and an empty list have no first card that contains the top line. */
  const hasTopLineInHeader = rows.length ? rows[0].kind === 'tiles' : list.busy !== 'change';
  const column = { width: space.width, marginLeft: space.left };
  return (
    <FlashList
      key={layout}
      ref={ref}
      data={rows}
      renderItem={renderItem}
      renderScrollComponent={renderFormScrollView}
      {...FEED_ROW_KEYS}
      ListHeaderComponent={
        <View ref={anchor} style={column}>
          {header}
          {list.knownAt && (
            <Lazy load={loadOfflineNotice} props={{ cachedAt: list.knownAt, onRetry: list.refetch }} />
          )}
          {hasTopLineInHeader && <TopLine visibleKey={topLine} onVisibleKeyChange={setTopLine} />}
        </View>
      }
      ListEmptyComponent={<View style={column}>{empty}</View>}
      ListFooterComponent={
        <View style={[styles.foot, column]}>
          {!!feed.hidden &&
            !(feed.hiddenSoon && rows[0]?.kind === 'first') &&
            !list.hasMore &&
            !list.busy && (
              <Lazy load={loadHiddenByAge} props={{ count: feed.hidden, isSignedOut: !userId }} />
            )}
          {list.failed && !list.busy && list.hasMore && rows.length > 0 && (
            <InlineError
              title="More events could not be loaded"
              onRetry={list.retryMore}
              style={styles.failed}
            />
          )}
          {list.busy === 'end' && (
            <ActivityIndicator color={colors.primary} accessibilityLabel="Loading more" />
          )}
        </View>
      }
      refreshControl={<PullToRefresh refreshing={list.busy === 'asked'} onRefresh={list.refresh} />}
      {...stableHandlers}
      {...listHandlers}
      drawDistance={renderDistance}
      onEndReachedThreshold={hasScrolled ? PREFETCH_SCREENS.scrolled : PREFETCH_SCREENS.initial}
      overrideProps={INITIAL_RENDER_PROPS}
      onLoad={() => {
        replaceStaticShell();
        setTimeout(async () => {
          // On a metered connection, the cards below and their pictures wait for the first scroll.
          if (!(await NetworkMonitor.isMetered())) renderAhead();
        }, RENDER_MORE_DELAY_MS);
      }}
      maintainVisibleContentPosition={{ disabled: !keepsScrollPosition }}
      viewabilityConfig={VIEWABILITY_CONFIG}
      scrollEventThrottle={16}
      showsVerticalScrollIndicator={false}
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
    />
  );
}

const styles = StyleSheet.create({
  failed: { marginHorizontal: GUTTER },
  // Leaves space for the floating buttons below the last card.
  foot: { minHeight: 140, paddingTop: GUTTER, paddingBottom: 96 },
});
