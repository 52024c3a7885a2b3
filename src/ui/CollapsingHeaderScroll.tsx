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
  /** Scrolls with the page until only its bottom part remains as a bar. */
  head: ReactNode;
  /**
   * Places the head at the left in wide windows. It is a prop and not a second component, so that rotating
   * the phone keeps the page's state.
   */
  isTwoPane: boolean;
  /** Distance that the head scrolls before only a bar remains. Ignored in the two-pane layout. */
  collapseDistance: number;
  /** Height of the bar that remains of the head. Ignored in the two-pane layout. */
  barHeight: number;
  /** Padding below the content. */
  bottomPadding: number;
  /** Scroll offset at which the bar appears. Default: `collapseDistance`. */
  barFrom?: number;
  onPinned: (isPinned: boolean) => void;
  /** Time of the last navigation to this page. A new value scrolls the page to the top. */
  navigatedAt?: number;
  children: ReactNode;
};

/** A scroll view whose head collapses into a bar, or stays next to the content in wide windows. */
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
  const scrollIntoView = (section: ViewInstance) => {
    if (!content.current) return;
    section.measureLayout(content.current, (_x, y) =>
      scroller.current?.scrollTo({ y: collapseDistance + y - SPACING.lg, animated: true }),
    );
  };
  const scrollToTopOf = (section: ViewInstance) => {
    if (!content.current) return;
    section.measureLayout(content.current, (_x, y) =>
      scroller.current?.scrollTo({ y: collapseDistance + y, animated: true }),
    );
  };
  const scrollBackTo = (section: ViewInstance) => {
    if (!content.current) return;
    section.measureLayout(content.current, (_x, y) => {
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
