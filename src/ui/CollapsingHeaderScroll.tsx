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
import { useKeepFieldVisible } from '../device/keyboard';
import { GUTTER, SPACING } from '../theme';
import { CollapsingHeaderContext } from './collapsingHeader';
import { useScrollToTop } from './useScrollToTop';

export type CollapsingHeaderScrollProps = Pick<
  ScrollViewProps,
  'refreshControl' | 'keyboardShouldPersistTaps'
> & {
  /** Scrolls with the page, until only its foot is left at the top. */
  head: ReactNode;
  /** It stands at the left instead. What is open and typed in the page stays when a turned phone moves it there. */
  isTwoPane: boolean;
  /** How far it scrolls, and how high its foot is. Beside the page it does neither. */
  collapseDistance: number;
  barHeight: number;
  /** Below what scrolls. */
  bottomPadding: number;
  /** How far the page has scrolled when its bar shows; `travel` if left out. */
  barFrom?: number;
  onPinned: (isPinned: boolean) => void;
  /** When somebody was last led to what stands at the top. */
  navigatedAt?: number;
  children: ReactNode;
};

/** A page whose head becomes its bar, or stays beside it. */
export function CollapsingHeaderScroll({
  head,
  isTwoPane,
  collapseDistance,
  barHeight,
  bottomPadding,
  barFrom = collapseDistance,
  onPinned,
  navigatedAt,
  children,
  ...rest
}: CollapsingHeaderScrollProps) {
  const scrollY = useSharedValue(0);
  const scroller = useRef<ScrollViewInstance & Animated.ScrollView>(null);
  const fieldProps = useKeepFieldVisible(scroller);
  const content = useRef<ViewInstance>(null);
  const [watchers] = useState(() => new Set<() => void>());
  const onScroll = useAnimatedScrollHandler(
    ({ contentOffset: { y } }) => {
      const isPinned = y > barFrom;
      if (isPinned !== scrollY.get() > barFrom) scheduleOnRN(onPinned, isPinned);
      scrollY.set(y);
    },
    [barFrom, onPinned],
  );
  const reportPinned = useEffectEvent(() => onPinned(scrollY.get() > barFrom));
  useEffect(() => reportPinned(), [barFrom]);
  useScrollToTop(scroller, navigatedAt);
  const scrollIntoView = (part: ViewInstance) => {
    if (!content.current) return;
    part.measureLayout(content.current, (_x, y) =>
      scroller.current?.scrollTo({ y: collapseDistance + y - SPACING.lg, animated: true }),
    );
  };
  const scrollToTopOf = (part: ViewInstance) => {
    if (!content.current) return;
    part.measureLayout(content.current, (_x, y) =>
      scroller.current?.scrollTo({ y: collapseDistance + y, animated: true }),
    );
  };
  const scrollBackTo = (part: ViewInstance) => {
    if (!content.current) return;
    part.measureLayout(content.current, (_x, y) => {
      if (scrollY.get() > collapseDistance + y)
        scroller.current?.scrollTo({ y: collapseDistance + y, animated: false });
    });
  };
  const stickyStyle = useAnimatedStyle(
    () => ({ transform: [{ translateY: Math.max(0, scrollY.get() - collapseDistance) }] }),
    [collapseDistance],
  );
  return (
    <Animated.ScrollView
      {...rest}
      ref={scroller}
      {...fieldProps}
      style={styles.page}
      contentContainerStyle={isTwoPane && styles.row}
      scrollEventThrottle={16}
      onScroll={onScroll}
      onContentSizeChange={() => {
        for (const watcher of watchers) watcher();
      }}
    >
      <Animated.View style={[isTwoPane ? styles.aside : styles.head, stickyStyle]}>{head}</Animated.View>
      <View
        ref={content}
        collapsable={false}
        style={[isTwoPane && styles.text, { paddingBottom: bottomPadding }]}
      >
        <CollapsingHeaderContext
          value={{
            scrollY,
            collapseDistance,
            barHeight,
            content,
            layoutListeners: watchers,
            scrollIntoView,
            scrollToTopOf,
            scrollBackTo,
          }}
        >
          {children}
        </CollapsingHeaderContext>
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
