import { type ReactNode, type RefObject, useDeferredValue } from 'react';
import { StyleSheet, View, type ViewInstance, type ViewStyle } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { InertView } from '../../ui/overlay/InertView';
import { useDeckGestures } from './useDeckGestures';
import { useWheelSteps } from './useWheelSteps';

/** The visible item and its neighbours. */
const FRAME_COUNT = 3;

/**
 * Returns the item index of each frame. Frames are reused in rotation, so the visible item keeps its frame.
 */
export const itemIndexesAt = (position: number) =>
  Array.from(
    { length: FRAME_COUNT },
    (_, frame) => position - 1 + ((((frame - position + 1) % FRAME_COUNT) + FRAME_COUNT) % FRAME_COUNT),
  );

interface SwipeDeckProps<T> {
  /** Receives wheel events, also beside the items. */
  area: RefObject<ViewInstance | null>;
  items: readonly T[];
  index: number;
  /** Counts swipes; see `useDeckPosition`. */
  position: number;
  height: number;
  onStep: (step: 1 | -1) => void;
  onSwipeSideways: (step: 1 | -1) => void;
  onRefresh: () => void;
  draw: (item: T, place: { frame: number; distance: number }) => ReactNode;
}

/** Disable native gestures: browsers would scroll, or reload the page on a pull. */
const NO_BROWSER_GESTURES = { touchAction: 'none' } as ViewStyle;

/**
 * Vertical swipe deck that renders three items: the visible one and its neighbours. Frames are reused, so
 * that video players are too.
 */
export function SwipeDeck<T extends { id: string }>({
  area,
  items,
  index,
  position,
  height,
  draw,
  ...handlers
}: SwipeDeckProps<T>) {
  const canSwipe = (step: 1 | -1) => !!items[index + step];
  const { pan, animatedPosition } = useDeckGestures({ position, height, canSwipe, ...handlers });
  useWheelSteps(area, (step) => canSwipe(step) && handlers.onStep(step));
  return (
    <View {...pan} style={[styles.deck, NO_BROWSER_GESTURES]}>
      {itemIndexesAt(position).map((itemIndex, frame) => (
        <DeckFrame
          key={frame}
          item={items[index + itemIndex - position]}
          distance={itemIndex - position}
          {...{ frame, itemIndex, at: animatedPosition, draw }}
        />
      ))}
    </View>
  );
}

interface DeckFrameProps<T> extends Pick<SwipeDeckProps<T>, 'draw'> {
  item: T | undefined;
  frame: number;
  distance: number;
  itemIndex: number;
  at: SharedValue<number>;
}

function DeckFrame<T extends { id: string }>({
  item,
  frame,
  distance,
  itemIndex,
  at,
  draw,
}: DeckFrameProps<T>) {
  const moving = useAnimatedStyle(() => ({
    transform: [{ translateY: `${(itemIndex - at.get()) * 100}%` }],
  }));
  // Render the next item only after the swipe has started.
  const deferredItem = useDeferredValue(item);
  const renderedItem = distance ? deferredItem : item;
  return (
    <Animated.View style={[styles.frame, moving]}>
      <InertView isInert={distance !== 0} style={styles.frame}>
        {renderedItem && draw(renderedItem, { frame, distance })}
      </InertView>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  deck: { flex: 1, overflow: 'hidden' },
  frame: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 },
});
