/*
 * Lays out a scrolling page whose head is held in place by CSS sticky positioning instead of a
 * transform computed on scroll. Scroll events store the offset in a ref and report whether it has
 * passed `barFrom`. Children receive, through the context, functions that scroll a given part into
 * place by comparing DOM boxes.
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
import { scrollerOf } from '../core/scrollerOf.web';
import { GUTTER, SPACING } from '../theme';
import type { PinnedScrollProps } from './PinnedScroll';
import { PinnedPageContext } from './pinnedPage';
import { useLedToTop } from './useLedToTop';

const NOBODY = new Set<() => void>();
const show = (part: unknown) => (part as HTMLElement).scrollIntoView({ block: 'center', behavior: 'smooth' });

/** Returns how far the part's top has scrolled beyond its place, `foot` below the scroll view's top. */
function beyondTop(part: unknown, foot: number) {
  const box = part as HTMLElement;
  const scroller = scrollerOf(box);
  // With the scroll view's top at 100 and a `foot` of 50, the place is 150; a part whose top is at
  // 30 is 120 beyond it. A part still below its place gives a negative number.
  const top = scroller ? scroller.getBoundingClientRect().top + foot : 0;
  return { scroller, beyond: scroller ? top - box.getBoundingClientRect().top : 0 };
}

function toTop(part: unknown, foot: number) {
  const { scroller, beyond } = beyondTop(part, foot);
  // Moves in both directions: a positive `beyond` scrolls up, a negative one down.
  scroller?.scrollBy({ top: -beyond, behavior: 'smooth' });
}

function backTo(part: unknown, foot: number) {
  const { scroller, beyond } = beyondTop(part, foot);
  // Only ever scrolls up, so a part that hasn't reached its place yet is left alone.
  if (scroller && beyond > 0) scroller.scrollTop -= beyond;
}

/** A page whose head becomes its bar, or stays beside it. The browser itself keeps it there. */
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
  // A ref rather than state, so storing the offset doesn't render the page again.
  const at = useRef(0);
  const scroller = useRef<ScrollViewInstance>(null);
  const content = useRef<ViewInstance>(null);
  const look = useEffectEvent(() => onPinned(at.current > barFrom));
  // A new `barFrom` can change the answer without a scroll: at 120, going from 100 to 150 turns
  // true into false.
  useEffect(() => look(), [barFrom]);
  useLedToTop(scroller, cameAt);
  return (
    <ScrollView
      {...rest}
      ref={scroller}
      style={styles.page}
      contentContainerStyle={isBeside && styles.row}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => {
        at.current = nativeEvent.contentOffset.y;
        // Runs on every scroll event, so `onPinned` receives the same value many times in a row.
        onPinned(at.current > barFrom);
      }}
    >
      <View style={isBeside ? styles.aside : [styles.head, { top: -travel }]}>{head}</View>
      <View style={[isBeside && styles.text, { paddingBottom: end }]}>
        <PinnedPageContext
          value={{
            travel,
            foot,
            content,
            watchers: NOBODY,
            show,
            toTop: (part) => toTop(part, foot),
            backTo: (part) => backTo(part, foot),
          }}
        >
          {children}
        </PinnedPageContext>
      </View>
    </ScrollView>
  );
}

const sticky = { position: 'sticky' } as unknown as ViewStyle;

/**
 * The head sticks at `top: -travel`: with a travel of 200, a head 260 high scrolls away by 200 and
 * its lowest 60 stay visible.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  head: { ...sticky, zIndex: 1 },
  row: { flexDirection: 'row', alignItems: 'flex-start', paddingHorizontal: SPACING.lg, gap: GUTTER },
  aside: { ...sticky, top: SPACING.lg, marginTop: SPACING.lg },
  text: { flex: 1, minWidth: 0, paddingTop: SPACING.lg },
});
