import { FlashList, type FlashListProps, type FlashListRef } from '@shopify/flash-list';
import { type ReactElement, type Ref, startTransition, useState } from 'react';
import {
  ActivityIndicator,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  StyleSheet,
  View,
} from 'react-native';
import { useSteady } from '../core/hooks/useSteady';
import { takeOver } from '../core/takeOver';
import { fieldsInSight } from '../device/keyboard';
import { GUTTER, useRoles } from '../theme';
import { InlineError } from '../ui/InlineError';
import { Late } from '../ui/lateCode';
import { PullToRefresh } from '../ui/PullToRefresh';
import { rowNames } from '../ui/rowNames';
import { useHeaderAnchor } from '../ui/useHeaderAnchor';
import { useReadingOrder } from '../ui/useReadingOrder';
import { drawRow, type Row } from './drawRow';
import type { FeedSpace } from './feedSpace';
import { TopLine } from './TopLine';
import { LOOKED_AT, useDwell } from './useDwell';
import type { Feed } from './useFeed';
import type { FeedLayout } from './useFeedLayout';

const hiddenByAge = () => import('./HiddenByAge');
const knownThen = () => import('./KnownThen');

/** How far outside the view cards are drawn, once the first ones stand. */
const AHEAD = 600;
const REST_MS = 300;
/** Screens before the end at which the next page is requested. */
const PAGE_AHEAD = 4;
/** A card is drawn when it is known that there is room for it. */
const ONE_BY_ONE = { initialDrawBatchSize: 1 };

const renderItem = ({ item }: { item: Row }) => drawRow(item);

/** What the list may use again for another row: a strip, and the first card, stay what they are. */
function typeOf(row: Row) {
  if (row.kind === 'strip') return row.key;
  return row.kind === 'card' ? (row.event.match_card ? 'match' : 'media') : row.kind;
}

const NAMES = rowNames<Row>(({ key }) => key, typeOf);

interface FeedListProps {
  ref: Ref<FlashListRef<Row>>;
  feed: Feed;
  rows: Row[];
  layout: FeedLayout;
  space: FeedSpace;
  /** New cards above leave those on screen where they are; not while the header is in view. */
  holdsPlace: boolean;
  header: ReactElement;
  empty: ReactElement;
  onScroll: (event: NativeSyntheticEvent<NativeScrollEvent>) => void;
  listening?: Partial<FlashListProps<Row>>;
}

/** The feed's cards, one under the other or as a grid of pictures, and the strips between them. */
export function FeedList({
  ref,
  feed,
  rows,
  layout,
  space,
  holdsPlace,
  header,
  empty,
  listening,
  ...on
}: FeedListProps) {
  const roles = useRoles();
  const { shown, list, userId } = feed;
  const note = useDwell(userId, shown[0]?.id);
  const onViewableItemsChanged = ({ viewableItems }: { viewableItems: { item?: Row }[] }) => {
    note(viewableItems);
    const inView = viewableItems.flatMap(({ item }) => {
      if (!item || item.kind === 'strip') return [];
      return item.kind === 'tiles' ? item.events : item.event;
    });
    const last = inView.at(-1);
    if (last) list.onReached(last.id);
  };
  const steady = useSteady({ onViewableItemsChanged, onScroll: on.onScroll, onEndReached: list.loadMore });
  const anchor = useHeaderAnchor();
  useReadingOrder(anchor, layout);
  const [ahead, setAhead] = useState(0);
  const [topLine, setTopLine] = useState<string | null>(null);
  /** The grid, and a list that turned out empty, have no first card to hold the top line. */
  const isBare = rows.length ? rows[0].kind === 'tiles' : list.busy !== 'change';
  const column = { width: space.width, marginLeft: space.left };
  return (
    <FlashList
      key={layout}
      ref={ref}
      data={rows}
      renderItem={renderItem}
      renderScrollComponent={fieldsInSight}
      {...NAMES}
      ListHeaderComponent={
        <View ref={anchor} style={column}>
          {header}
          {list.knownAt && <Late load={knownThen} given={{ at: list.knownAt, onRetry: list.renew }} />}
          {isBare && <TopLine leading={topLine} onLead={setTopLine} />}
        </View>
      }
      ListEmptyComponent={<View style={column}>{empty}</View>}
      ListFooterComponent={
        <View style={[styles.foot, column]}>
          {!!feed.hidden &&
            !(feed.hiddenSoon && rows[0]?.kind === 'first') &&
            !list.hasMore &&
            !list.busy && <Late load={hiddenByAge} given={{ count: feed.hidden, isGuest: !userId }} />}
          {list.failed && !list.busy && list.hasMore && rows.length > 0 && (
            <InlineError
              title="More events could not be loaded"
              onRetry={list.retryMore}
              style={styles.failed}
            />
          )}
          {list.busy === 'end' && (
            <ActivityIndicator color={roles.primary} accessibilityLabel="Loading more" />
          )}
        </View>
      }
      refreshControl={<PullToRefresh refreshing={list.busy === 'asked'} onRefresh={list.refresh} />}
      {...steady}
      {...listening}
      drawDistance={ahead}
      onEndReachedThreshold={PAGE_AHEAD}
      overrideProps={ONE_BY_ONE}
      onLoad={() => {
        takeOver();
        setTimeout(() => startTransition(() => setAhead(AHEAD)), REST_MS);
      }}
      maintainVisibleContentPosition={{ disabled: !holdsPlace }}
      viewabilityConfig={LOOKED_AT}
      scrollEventThrottle={16}
      showsVerticalScrollIndicator={false}
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
    />
  );
}

const styles = StyleSheet.create({
  failed: { marginHorizontal: GUTTER },
  // The floating buttons never hide the last card.
  foot: { minHeight: 140, paddingTop: GUTTER, paddingBottom: 96 },
});
