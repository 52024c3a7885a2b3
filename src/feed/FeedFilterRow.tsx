/*
 * Builds one scrolling row of filter pills from the feed's current filter and search text. The row
 * holds no filter state: a press calls choose or searchFor, and the new filter comes back through
 * props and reorders the pills. At first only as many entries as may fit are rendered; the rest
 * and the hashtag strip follow once startup is done. One pill at a time is the tab stop, and arrow
 * keys move between the others.
 */
import { type ReactNode, startTransition, useEffect, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import { loadFilterCategories } from '../data/events/feeds/feedPage';
import { CATEGORY_CONFIG, CATEGORY_KEYS } from '../eventkit/categories';
import { FOCUS_RING_SPACE, SPACING, useColors } from '../theme';
import { useColumnWidth } from '../ui/Column';
import { Lazy } from '../ui/lazyComponent';
import { MountNearViewport } from '../ui/MountNearViewport';
import { Pill } from '../ui/Pill';
import { arrowKeyNavigation, rovingTabIndex } from '../ui/rovingFocus';
import { useIsStartupDone } from '../ui/useIsStartupDone';
import { INITIAL_FILTER } from './feedFilter';
import { DATE_FILTER_OPTIONS, dateFilterToRange } from './search/dateFilter';
import type { FeedController } from './useFeed';

const loadHashtagStrip = () => import('./search/HashtagStrip');

/** Approximate minimum width of a pill. */
const MIN_PILL_WIDTH = 70;

/**
 * The initial values get no pill of their own. They are reached by tapping the selected pill
 * again.
 */
const DATE_OPTIONS = DATE_FILTER_OPTIONS.filter(({ value }) => value !== INITIAL_FILTER.date);
const CATEGORY_OPTIONS = CATEGORY_KEYS.filter((key) => key !== INITIAL_FILTER.category);
/**
 * Compared by index with the date and category of the current filter, so both arrays must keep the
 * same order.
 */
const DEFAULT_FILTER_VALUES = [INITIAL_FILTER.date, INITIAL_FILTER.category];
/**
 * Matches only when the whole text is one hashtag: "#Jazz" does, "#jazz night" and "jazz" don't.
 */
const HASHTAG_QUERY = /^#([a-z\d_]+)$/i;

interface FeedFilterRowProps {
  feed: Pick<FeedController, 'filter' | 'choose' | 'text' | 'searchFor'>;
  bleed: number;
}

/** Shows filters for date, category and hashtag. Active filters come first, and another tap removes them. */
export function FeedFilterRow({ feed: { filter, choose, text, searchFor }, bleed }: FeedFilterRowProps) {
  const colors = useColors();
  const strip = useRef<ScrollViewInstance>(null);
  // Render the pills outside the viewport after the first cards.
  const showsAll = useIsStartupDone();
  // The result is dropped here. This calls the loader that a category press awaits, but not before
  // startup is done.
  useEffect(() => {
    if (showsAll) void loadFilterCategories(CATEGORY_OPTIONS[0]);
  }, [showsAll]);
  // Rounded up so that a partly visible pill is included: a width of 358 gives 358 / 70 = 5.1, so
  // 6.
  const visibleCount = Math.ceil(useColumnWidth() / MIN_PILL_WIDTH);
  // Taken from the field's text rather than filter.query, and in lower case, so "#Jazz" gives
  // "jazz".
  const tag = HASHTAG_QUERY.exec(text.trim())?.[1].toLowerCase();

  // Finds the first value that differs from its default. If both are set, the date wins.
  const selectedKey = [filter.date, filter.category].find(
    (key, index) => key !== DEFAULT_FILTER_VALUES[index],
  );
  // The pill that Tab reaches: an active filter, else the hashtag, else the first date. Without
  // this fallback no pill could be reached by Tab while nothing is selected.
  const entry = selectedKey ?? (tag ? `#${tag}` : DATE_OPTIONS[0].value);

  // A chosen pill moves to the front, so the row scrolls back to show it. The transition keeps the
  // press responsive while the feed renders again.
  const change = (act: () => void) => {
    strip.current?.scrollTo({ x: 0, animated: true });
    startTransition(act);
  };
  const date = ({ value, label }: (typeof DATE_OPTIONS)[number]) => {
    const isSelected = value === filter.date;
    // The range is derived from this same value on press, not on render, so it counts from the
    // moment of the tap and matches the date.
    const next = isSelected ? INITIAL_FILTER.date : value;
    return (
      <Pill
        key={value}
        soft
        label={label}
        selected={isSelected}
        tabIndex={rovingTabIndex(value === entry)}
        onPress={() => change(() => choose({ date: next, range: dateFilterToRange(next, new Date()) }))}
        style={styles.pill}
      />
    );
  };
  const category = (key: string) => {
    const isSelected = key === filter.category;
    const next = isSelected ? INITIAL_FILTER.category : key;
    return (
      <Pill
        key={key}
        {...CATEGORY_CONFIG[key]}
        soft
        selected={isSelected}
        tabIndex={rovingTabIndex(key === entry)}
        onPress={async () => {
          // The filter changes after the kinds have loaded, so that category and kinds arrive
          // together. The transition has to start after the await, as one begun earlier wouldn't
          // cover this update.
          const kinds = await loadFilterCategories(next);
          change(() => choose({ category: next, kinds }));
        }}
        style={styles.pill}
      />
    );
  };
  // Active pills come first, then the remaining dates, a line and the remaining categories. The
  // two opposite filters place each option exactly once. Date values and category keys share this
  // list as React keys, so they must not overlap.
  const pills: ReactNode[] = [
    ...DATE_OPTIONS.filter(({ value }) => value === filter.date).map(date),
    ...CATEGORY_OPTIONS.filter((key) => key === filter.category).map(category),
    tag && (
      <Pill
        key={`#${tag}`}
        soft
        selected
        icon="hash"
        label={tag}
        tabIndex={rovingTabIndex(`#${tag}` === entry)}
        onPress={() => change(() => searchFor(''))}
      />
    ),
    ...DATE_OPTIONS.filter(({ value }) => value !== filter.date).map(date),
    <View key="line" style={[styles.line, { backgroundColor: colors.line }]} />,
    ...CATEGORY_OPTIONS.filter((key) => key !== filter.category).map(category),
  ];

  // The negative margin and equal padding let pills scroll to the screen's edge yet start in line
  // with the column. "handled" lets a pill take a tap while the keyboard is open.
  return (
    <ScrollView
      ref={strip}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={[styles.strip, { marginHorizontal: -bleed }]}
      contentContainerStyle={[styles.pills, { paddingHorizontal: bleed }]}
    >
      <View role="toolbar" aria-label="When and what" {...arrowKeyNavigation} style={styles.group}>
        {showsAll ? pills : pills.slice(0, visibleCount)}
        {showsAll && (
          <MountNearViewport margin={0}>
            <Lazy
              load={loadHashtagStrip}
              props={{ chosen: tag, onChoose: (next) => change(() => searchFor(`#${next}`)) }}
            />
          </MountNearViewport>
        )}
      </View>
    </ScrollView>
  );
}

/**
 * The vertical padding leaves room for focus rings, which the scroll view would clip, and the
 * negative margin takes that height back from the layout.
 */
const styles = StyleSheet.create({
  strip: { flexGrow: 0, marginVertical: -FOCUS_RING_SPACE },
  pills: { alignItems: 'center', paddingVertical: FOCUS_RING_SPACE },
  group: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  pill: { paddingHorizontal: 12 },
  line: { width: 1, height: 20 },
});
