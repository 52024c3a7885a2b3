import { type ReactNode, useRef, useState } from 'react';
import { type ScrollView, type ScrollViewProps, StyleSheet, View } from 'react-native';
import Animated, {
  useAnimatedScrollHandler,
  useAnimatedStyle,
  useSharedValue,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { useFieldInSight } from '../device/keyboard';
import { PinnedPageContext } from './pinnedPage';

export type PinnedScrollProps = Pick<
  ScrollViewProps,
  'refreshControl' | 'contentContainerStyle' | 'keyboardShouldPersistTaps'
> & {
  /** Scrolls with the page, until only its foot is left at the top. */
  head: ReactNode;
  /** How far it scrolls, and how high its foot is. */
  travel: number;
  foot: number;
  onPinned: (isPinned: boolean) => void;
  children: ReactNode;
};

/** A page whose head becomes its bar. */
export function PinnedScroll({ head, travel, foot, onPinned, children, ...rest }: PinnedScrollProps) {
  const at = useSharedValue(0);
  const scroller = useRef<ScrollView & Animated.ScrollView>(null);
  const fieldInSight = useFieldInSight(scroller);
  const content = useRef<View>(null);
  const [watchers] = useState(() => new Set<() => void>());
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
    <Animated.ScrollView
      {...rest}
      ref={scroller}
      {...fieldInSight}
      style={styles.page}
      scrollEventThrottle={16}
      onScroll={onScroll}
      onContentSizeChange={() => {
        for (const watcher of watchers) watcher();
      }}
    >
      <Animated.View style={[styles.head, stay]}>{head}</Animated.View>
      <View ref={content} collapsable={false}>
        <PinnedPageContext value={{ at, travel, foot, content, watchers }}>{children}</PinnedPageContext>
      </View>
    </Animated.ScrollView>
  );
}

const styles = StyleSheet.create({ page: { flex: 1 }, head: { zIndex: 1 } });
