/*
 * Draws a scrolling row of pills that narrow the feed by date, category or hashtag. The row stores
 * no choice: it reads the filter and search text from the feed, and a tap calls choose or
 * searchFor, after which the next render puts the chosen pills first. At first it draws about as
 * many pills as fit; the others and the hashtag strip follow once useAtRest returns true.
 */
import { type ReactNode, startTransition, useEffect, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import { kindsOf } from '../data/events/feeds/feedPage';
import { CATEGORY_CONFIG, CATEGORY_KEYS } from '../eventkit/categories';
import { RING, SPACING, useRoles } from '../theme';
import { useColumn } from '../ui/Column';
import { choiceKeys, tabStop } from '../ui/choiceKeys';
import { Late } from '../ui/lateCode';
import { NearView } from '../ui/NearView';
import { Pill } from '../ui/Pill';
import { useAtRest } from '../ui/useAtRest';
import { OPENING_FILTER } from './filter';
import { DATE_FILTER_OPTIONS, dateFilterToRange } from './search/dateFilter';
import type { Feed } from './useFeed';

const hashtags = () => import('./search/HashtagStrip');

/** No pill is much narrower. */
const NARROW = 70;

/**
 * The opening values get no pill. They are reached by tapping the chosen pill again.
 */
const DATES = DATE_FILTER_OPTIONS.filter(({ value }) => value !== OPENING_FILTER.date);
const CATEGORIES = CATEGORY_KEYS.filter((key) => key !== OPENING_FILTER.category);
/**
 * Must keep the order date, category: the search for the chosen key compares by position.
 */
const FREE = [OPENING_FILTER.date, OPENING_FILTER.category];
/**
 * The whole text must be one hashtag: "#Jazz_1" gives "jazz_1" after lowercasing, "#jazz tonight"
 * gives nothing.
 */
const TAG = /^#([a-z\d_]+)$/i;

interface FilterRowProps {
  feed: Pick<Feed, 'filter' | 'choose' | 'text' | 'searchFor'>;
  bleed: number;
}

/** When, what kind, and which hashtag. What is chosen stands first, and a second tap frees it. */
export function FilterRow({ feed: { filter, choose, text, searchFor }, bleed }: FilterRowProps) {
  const roles = useRoles();
  const strip = useRef<ScrollViewInstance>(null);
  // The many pills out of sight come after the first cards.
  const isWhole = useAtRest();
  useEffect(() => {
    if (isWhole) void kindsOf(CATEGORIES[0]);
  }, [isWhole]);
  // Rounded up, so that a partly visible pill is drawn too: a column of 390 gives 390 / 70 = 5.6,
  // so 6.
  const inView = Math.ceil(useColumn() / NARROW);
  const tag = TAG.exec(text.trim())?.[1].toLowerCase();

  const chosen = [filter.date, filter.category].find((key, at) => key !== FREE[at]);
  // The one pill that Tab reaches: the chosen date, else the chosen category, else the hashtag,
  // else the first date.
  const entry = chosen ?? (tag ? `#${tag}` : DATES[0].value);

  // A tapped pill may move to the front, so the strip scrolls back to its start. The transition
  // keeps the feed's update from blocking urgent ones.
  const change = (act: () => void) => {
    strip.current?.scrollTo({ x: 0, animated: true });
    startTransition(act);
  };
  // The range is worked out from the time of the tap, not of the render, which may be long past.
  const date = ({ value, label }: (typeof DATES)[number]) => {
    const isChosen = value === filter.date;
    const next = isChosen ? OPENING_FILTER.date : value;
    return (
      <Pill
        key={value}
        soft
        label={label}
        selected={isChosen}
        tabIndex={tabStop(value === entry)}
        onPress={() => change(() => choose({ date: next, range: dateFilterToRange(next, new Date()) }))}
        style={styles.pill}
      />
    );
  };
  const category = (key: string) => {
    const isChosen = key === filter.category;
    const next = isChosen ? OPENING_FILTER.category : key;
    return (
      <Pill
        key={key}
        {...CATEGORY_CONFIG[key]}
        soft
        selected={isChosen}
        tabIndex={tabStop(key === entry)}
        onPress={async () => {
          // Awaited before the transition starts, so that category and kinds reach the feed in one
          // call.
          const kinds = await kindsOf(next);
          change(() => choose({ category: next, kinds }));
        }}
        style={styles.pill}
      />
    );
  };
  // Everything is spread into one array with stable keys, so a pill that becomes chosen is moved
  // and not mounted anew.
  const pills: ReactNode[] = [
    ...DATES.filter(({ value }) => value === filter.date).map(date),
    ...CATEGORIES.filter((key) => key === filter.category).map(category),
    tag && (
      <Pill
        key={`#${tag}`}
        soft
        selected
        icon="hash"
        label={tag}
        tabIndex={tabStop(`#${tag}` === entry)}
        onPress={() => change(() => searchFor(''))}
      />
    ),
    ...DATES.filter(({ value }) => value !== filter.date).map(date),
    <View key="line" style={[styles.line, { backgroundColor: roles.line }]} />,
    ...CATEGORIES.filter((key) => key !== filter.category).map(category),
  ];

  return (
    <ScrollView
      ref={strip}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={[styles.strip, { marginHorizontal: -bleed }]}
      contentContainerStyle={[styles.pills, { paddingHorizontal: bleed }]}
    >
      <View role="toolbar" aria-label="When and what" {...choiceKeys} style={styles.group}>
        {isWhole ? pills : pills.slice(0, inView)}
        {isWhole && (
          <NearView ahead={0}>
            <Late
              load={hashtags}
              given={{ chosen: tag, onChoose: (next) => change(() => searchFor(`#${next}`)) }}
            />
          </NearView>
        )}
      </View>
    </ScrollView>
  );
}

/**
 * The negative margin cancels the vertical padding: the strip takes no extra height, yet what is
 * drawn just around a pill isn't clipped.
 */
const styles = StyleSheet.create({
  strip: { flexGrow: 0, marginVertical: -RING },
  pills: { alignItems: 'center', paddingVertical: RING },
  group: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  pill: { paddingHorizontal: 12 },
  line: { width: 1, height: 20 },
});
