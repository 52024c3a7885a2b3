import type { ReactNode } from 'react';
import { type ScrollViewProps, StyleSheet } from 'react-native';
import Animated, {
  useAnimatedScrollHandler,
  useAnimatedStyle,
  useSharedValue,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';

export type PinnedScrollProps = Pick<
  ScrollViewProps,
  'refreshControl' | 'contentContainerStyle' | 'keyboardShouldPersistTaps'
> & {
  /** Scrolls with the page, until only its foot is left at the top. */
  head: ReactNode;
  /** How far it scrolls. */
  travel: number;
  onPinned: (isPinned: boolean) => void;
  children: ReactNode;
};

/** A page whose head becomes its bar. */
export function PinnedScroll({ head, travel, onPinned, children, ...rest }: PinnedScrollProps) {
  const at = useSharedValue(0);
  const onScroll = useAnimatedScrollHandler(
    ({ contentOffset: { y } }) => {
      const isPinned = y >= travel;
      if (isPinned !== at.get() >= travel) scheduleOnRN(onPinned, isPinned);
      at.set(y);
    },
    [travel, onPinned],
  );
  const stay = useAnimatedStyle(
    () => ({ transform: [{ translateY: Math.max(0, at.get() - travel) }] }),
    [travel],
  );
  return (
    <Animated.ScrollView {...rest} style={styles.page} scrollEventThrottle={16} onScroll={onScroll}>
      <Animated.View style={[styles.head, stay]}>{head}</Animated.View>
      {children}
    </Animated.ScrollView>
  );
}

const styles = StyleSheet.create({ page: { flex: 1 }, head: { zIndex: 1 } });
