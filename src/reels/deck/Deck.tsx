import { type ReactNode, type RefObject, useDeferredValue } from 'react';
import { StyleSheet, View, type ViewInstance, type ViewStyle } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { Shield } from '../../ui/overlay/Shield';
import { useDeck } from './useDeck';
import { useWheel } from './wheel';

/** The page in view and its neighbours. */
const FRAMES = 3;

/** Which page each frame shows: the one in view is `turn`, and the frame after the last is the first one again. */
export const placesAt = (turn: number) =>
  Array.from(
    { length: FRAMES },
    (_, frame) => turn - 1 + ((((frame - turn + 1) % FRAMES) + FRAMES) % FRAMES),
  );

interface DeckProps<T> {
  /** Where a wheel turns it: what lies beside the pages too. */
  area: RefObject<ViewInstance | null>;
  items: readonly T[];
  index: number;
  /** See `usePlace`. */
  turn: number;
  height: number;
  onTurn: (step: 1 | -1) => void;
  onAside: (step: 1 | -1) => void;
  onPull: () => void;
  draw: (item: T, place: { frame: number; distance: number }) => ReactNode;
}

/** The deck takes every movement: a browser would scroll, or reload the page on a pull. */
const OWN_TOUCH = { touchAction: 'none' } as ViewStyle;

/**
 * A pile of pages, of which three are drawn: the one in view and its neighbours. Each stands in a frame that stays
 * when somebody goes on, so that whatever plays in it is handed on.
 */
export function Deck<T extends { id: string }>({
  area,
  items,
  index,
  turn,
  height,
  draw,
  ...on
}: DeckProps<T>) {
  const canTurn = (step: 1 | -1) => !!items[index + step];
  const { pan, at } = useDeck({ turn, height, canTurn, ...on });
  useWheel(area, (step) => canTurn(step) && on.onTurn(step));
  return (
    <View {...pan} style={[styles.deck, OWN_TOUCH]}>
      {placesAt(turn).map((place, frame) => (
        <Frame
          key={frame}
          item={items[index + place - turn]}
          distance={place - turn}
          {...{ frame, place, at, draw }}
        />
      ))}
    </View>
  );
}

interface FrameProps<T> extends Pick<DeckProps<T>, 'draw'> {
  item: T | undefined;
  frame: number;
  distance: number;
  place: number;
  at: SharedValue<number>;
}

function Frame<T extends { id: string }>({ item, frame, distance, place, at, draw }: FrameProps<T>) {
  const moving = useAnimatedStyle(() => ({ transform: [{ translateY: `${(place - at.get()) * 100}%` }] }));
  // What comes next is drawn once the one in view moves.
  const later = useDeferredValue(item);
  const shown = distance ? later : item;
  return (
    <Animated.View style={[styles.frame, moving]}>
      <Shield on={distance !== 0} style={styles.frame}>
        {shown && draw(shown, { frame, distance })}
      </Shield>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  deck: { flex: 1, overflow: 'hidden' },
  frame: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 },
});
