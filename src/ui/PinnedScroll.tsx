import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  type ScrollViewInstance,
  type ScrollViewProps,
  StyleSheet,
  View,
  type ViewInstance,
} from 'react-native';
import Animated, {
  useAnimatedScrollHandler,
  useAnimatedStyle,
  useSharedValue,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { useFieldInSight } from '../device/keyboard';
import { GUTTER, SPACING } from '../theme';
import { PinnedPageContext } from './pinnedPage';
import { useLedToTop } from './useLedToTop';

export type PinnedScrollProps = Pick<ScrollViewProps, 'refreshControl' | 'keyboardShouldPersistTaps'> & {
  /** Scrolls with the page, until only its foot is left at the top. */
  head: ReactNode;
  /** It stands at the left instead. What is open and typed in the page stays when a turned phone moves it there. */
  isBeside: boolean;
  /** How far it scrolls, and how high its foot is. Beside the page it does neither. */
  travel: number;
  foot: number;
  /** Below what scrolls. */
  end: number;
  /** How far the page has scrolled when its bar shows; `travel` if left out. */
  barFrom?: number;
  onPinned: (isPinned: boolean) => void;
  /** When somebody was last led to what stands at the top. */
  cameAt?: number;
  children: ReactNode;
};

/** A page whose head becomes its bar, or stays beside it. */
export function PinnedScroll({
  head,
  isBeside,
  travel,
  foot,
  end,
  barFrom = travel,
  onPinned,
  cameAt,
  children,
  ...rest
}: PinnedScrollProps) {
  const at = useSharedValue(0);
  const scroller = useRef<ScrollViewInstance & Animated.ScrollView>(null);
  const fieldInSight = useFieldInSight(scroller);
  const content = useRef<ViewInstance>(null);
  const [watchers] = useState(() => new Set<() => void>());
  const onScroll = useAnimatedScrollHandler(
    ({ contentOffset: { y } }) => {
      const isPinned = y > barFrom;
      if (isPinned !== at.get() > barFrom) scheduleOnRN(onPinned, isPinned);
      at.set(y);
    },
    [barFrom, onPinned],
  );
  const look = useEffectEvent(() => onPinned(at.get() > barFrom));
  useEffect(() => look(), [barFrom]);
  useLedToTop(scroller, cameAt);
  const show = (part: ViewInstance) => {
    if (!content.current) return;
    part.measureLayout(content.current, (_x, y) =>
      scroller.current?.scrollTo({ y: travel + y - SPACING.lg, animated: true }),
    );
  };
  const toTop = (part: ViewInstance) => {
    if (!content.current) return;
    part.measureLayout(content.current, (_x, y) =>
      scroller.current?.scrollTo({ y: travel + y, animated: true }),
    );
  };
  const backTo = (part: ViewInstance) => {
    if (!content.current) return;
    part.measureLayout(content.current, (_x, y) => {
      if (at.get() > travel + y) scroller.current?.scrollTo({ y: travel + y, animated: false });
    });
  };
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
      contentContainerStyle={isBeside && styles.row}
      scrollEventThrottle={16}
      onScroll={onScroll}
      onContentSizeChange={() => {
        for (const watcher of watchers) watcher();
      }}
    >
      <Animated.View style={[isBeside ? styles.aside : styles.head, stay]}>{head}</Animated.View>
      <View ref={content} collapsable={false} style={[isBeside && styles.text, { paddingBottom: end }]}>
        <PinnedPageContext value={{ at, travel, foot, content, watchers, show, toTop, backTo }}>
          {children}
        </PinnedPageContext>
      </View>
    </Animated.ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  head: { zIndex: 1 },
  row: { flexDirection: 'row', alignItems: 'flex-start', paddingHorizontal: SPACING.lg, gap: GUTTER },
  aside: { marginTop: SPACING.lg },
  text: { flex: 1, minWidth: 0, paddingTop: SPACING.lg },
});
