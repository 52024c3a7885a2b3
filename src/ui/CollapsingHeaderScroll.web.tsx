/*
 * Builds the collapsing header for browsers, where CSS pins the head and no code moves it during
 * scrolling. The scroll handler only stores the offset and tells the parent whether the bar is
 * showing. Sections below get their scroll functions through the context. Two of these measure the
 * section against its scroller at the time of the call, so no section positions are kept.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import {
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  View,
  type ViewInstance,
  type ViewStyle,
} from 'react-native';
import { closestScroller } from '../core/closestScroller.web';
import { GUTTER, SPACING } from '../theme';
import type { CollapsingHeaderScrollProps } from './CollapsingHeaderScroll';
import { CollapsingHeaderContext } from './collapsingHeader';
import { useScrollToTop } from './useScrollToTop';

/**
 * Fills the context's listener field. A set at module level keeps its identity across renders.
 */
const NO_LISTENERS = new Set<() => void>();
/**
 * On the web a view's ref is a DOM element, so after the cast the browser's own method can be
 * called.
 */
const show = (section: unknown) =>
  (section as HTMLElement).scrollIntoView({ block: 'center', behavior: 'smooth' });

/** Returns the scroll view around a section, and how far the section's top is hidden behind the bar. */
function distanceBeyondTop(section: unknown, barHeight: number) {
  const element = section as HTMLElement;
  const scroller = closestScroller(element);
  // The lower edge of the bar in window coordinates. With a scroller at 100 and a bar of 56 it is
  // 156: a section at 120 is 36 beyond it, and a section at 200 gives -44.
  const top = scroller ? scroller.getBoundingClientRect().top + barHeight : 0;
  return { scroller, beyond: scroller ? top - element.getBoundingClientRect().top : 0 };
}

function scrollToTopOf(section: unknown, barHeight: number) {
  const { scroller, beyond } = distanceBeyondTop(section, barHeight);
  // Works in both directions: 36 beyond scrolls up by 36, and -44 scrolls down by 44, so the
  // section's top meets the bar.
  scroller?.scrollBy({ top: -beyond, behavior: 'smooth' });
}

function scrollBackTo(section: unknown, barHeight: number) {
  const { scroller, beyond } = distanceBeyondTop(section, barHeight);
  // Only ever scrolls up. A section whose top is at or below the bar's edge stays where it is.
  if (scroller && beyond > 0) scroller.scrollTop -= beyond;
}

/** A scroll view whose head collapses into a bar, or stays next to the content. Uses `position: sticky`. */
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
  // A ref, not state, so that scrolling does not re-render the page by itself.
  const scrollY = useRef(0);
  const scroller = useRef<ScrollViewInstance>(null);
  const content = useRef<ViewInstance>(null);
  // Reads the latest `onPinned` without making it a dependency. The effect below reports on mount
  // and when `barFrom` changes, because a new threshold can change the result without a scroll
  // event.
  const reportPinned = useEffectEvent(() => onPinned(scrollY.current > barFrom));
  useEffect(() => reportPinned(), [barFrom]);
  useScrollToTop(scroller, navigatedAt);
  return (
    <ScrollView
      {...rest}
      ref={scroller}
      style={styles.page}
      contentContainerStyle={isTwoPane && styles.row}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => {
        scrollY.current = nativeEvent.contentOffset.y;
        // Runs on each scroll event, not just when the threshold is crossed, so the parent must
        // cope with repeated values.
        onPinned(scrollY.current > barFrom);
      }}
    >
      <View style={isTwoPane ? styles.aside : [styles.head, { top: -collapseDistance }]}>{head}</View>
      <View style={[isTwoPane && styles.text, { paddingBottom: bottomPadding }]}>
        <CollapsingHeaderContext
          value={{
            collapseDistance,
            barHeight,
            content,
            layoutListeners: NO_LISTENERS,
            scrollIntoView: show,
            scrollToTopOf: (section) => scrollToTopOf(section, barHeight),
            scrollBackTo: (section) => scrollBackTo(section, barHeight),
          }}
        >
          {children}
        </CollapsingHeaderContext>
      </View>
    </ScrollView>
  );
}

/**
 * The cast is needed because the `ViewStyle` type does not accept this position.
 */
const STICKY_STYLE = { position: 'sticky' } as unknown as ViewStyle;

/**
 * `flex-start` in the row keeps the aside at its own height. Stretched to the full height of the
 * row, it would have no room to stick.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  head: { ...STICKY_STYLE, zIndex: 1 },
  row: { flexDirection: 'row', alignItems: 'flex-start', paddingHorizontal: SPACING.lg, gap: GUTTER },
  aside: { ...STICKY_STYLE, top: SPACING.lg, marginTop: SPACING.lg },
  text: { flex: 1, minWidth: 0, paddingTop: SPACING.lg },
});
