import { FlashList, type FlashListRef } from '@shopify/flash-list';
import { type ReactElement, type Ref, startTransition, useState } from 'react';
import {
  ActivityIndicator,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  RefreshControl,
  StyleSheet,
  View,
} from 'react-native';
import { useSteady } from '../core/hooks/useSteady';
import { takeOver } from '../core/takeOver';
import type { CardEvent } from '../eventkit/card/props';
import { GUTTER, useRoles } from '../theme';
import { ErrorBoundary } from '../ui/ErrorBoundary';
import { FeedRow } from './FeedRow';
import type { FeedSpace } from './feedSpace';
import { LateGrid } from './grid/LateGrid';
import { LOOKED_AT, useDwell } from './useDwell';
import type { Feed } from './useFeed';
import type { FeedLayout } from './useFeedLayout';
import { useHeaderAnchor } from './useHeaderAnchor';

/** The one row that holds the whole grid. */
const GRID = [{ id: '__masonry__' } as CardEvent];

/** How far outside the view cards are drawn, once the first ones stand. */
const AHEAD = 600;
const REST_MS = 300;
/** A card is drawn when it is known that there is room for it. */
const ONE_BY_ONE = { initialDrawBatchSize: 1 };

type GridGiven = { events: CardEvent[]; space: FeedSpace; onSelectEvent: (event: CardEvent) => void };

const renderCard = ({ item, index }: { item: CardEvent; index: number }) => (
  <ErrorBoundary label="This Yolv" of={item.id} inline>
    <FeedRow event={item} index={index} />
  </ErrorBoundary>
);

const renderGrid = ({ extraData }: { extraData?: GridGiven }) =>
  extraData ? (
    <View style={{ marginLeft: extraData.space.left }}>
      <LateGrid
        events={extraData.events}
        width={extraData.space.width}
        onSelectEvent={extraData.onSelectEvent}
      />
    </View>
  ) : null;

interface FeedListProps {
  ref: Ref<FlashListRef<CardEvent>>;
  feed: Feed;
  layout: FeedLayout;
  space: FeedSpace;
  /** New cards above leave those on screen where they are; not while the header is in view. */
  holdsPlace: boolean;
  header: ReactElement;
  empty: ReactElement;
  onScroll: (event: NativeSyntheticEvent<NativeScrollEvent>) => void;
  onSelectEvent: (event: CardEvent) => void;
}

/** The feed's cards, one under the other or as a grid of pictures. */
export function FeedList({ ref, feed, layout, space, holdsPlace, header, empty, ...on }: FeedListProps) {
  const roles = useRoles();
  const { shown, list, userId } = feed;
  const isGrid = layout === 'grid';
  const note = useDwell(userId, shown[0]?.id);
  const onViewableItemsChanged = ({ viewableItems }: { viewableItems: Parameters<typeof note>[0] }) => {
    note(viewableItems);
    const last = viewableItems.at(-1)?.item;
    if (last) list.onReached(last.id);
  };
  const steady = useSteady({ onViewableItemsChanged, onScroll: on.onScroll, onEndReached: list.loadMore });
  const anchor = useHeaderAnchor();
  const [ahead, setAhead] = useState(0);
  const column = { width: space.width, marginLeft: space.left };
  return (
    <FlashList
      key={layout}
      ref={ref}
      data={isGrid && shown.length ? GRID : shown}
      extraData={isGrid ? { events: shown, space, onSelectEvent: on.onSelectEvent } : undefined}
      renderItem={isGrid ? renderGrid : renderCard}
      keyExtractor={(event) => event.id}
      getItemType={(event) => (event.match_card ? 'match' : 'media')}
      ListHeaderComponent={
        <View ref={anchor} style={column}>
          {header}
        </View>
      }
      ListEmptyComponent={<View style={column}>{empty}</View>}
      ListFooterComponent={
        <View style={styles.foot}>
          {list.busy === 'end' && (
            <ActivityIndicator color={roles.primary} accessibilityLabel="Loading more" />
          )}
        </View>
      }
      refreshControl={
        <RefreshControl
          refreshing={list.busy === 'asked'}
          onRefresh={list.refresh}
          tintColor={roles.primary}
          colors={[roles.primary]}
          progressBackgroundColor={roles.surface}
        />
      }
      {...steady}
      drawDistance={ahead}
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
  // The floating buttons never hide the last card.
  foot: { height: 140, paddingTop: GUTTER },
});
