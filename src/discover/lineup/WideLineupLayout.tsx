/*
 * Lays out the lineup page as two columns: a scrolling aside with the month, its figures and a
 * rail, and beside it the list of events. The `lineup` state feeds both sides, so a day picked in
 * the grid reaches the list through it and not through a direct call. An active search replaces
 * both columns with its results, while the head and filter row above stay mounted.
 */
import { useRef } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { COLUMN_WIDTH, GUTTER, PAGE_BOTTOM_SPACE, ROW_GAP, SPACING, useColors } from '../../theme';
import { Column } from '../../ui/Column';
import { LineupFilterRow } from './LineupFilterRow';
import { LineupList, type LineupListRef } from './LineupList';
import { LineupRail } from './LineupRail';
import { LineupSearchResults } from './LineupSearchResults';
import type { LineupLayoutProps } from './lineupLayoutProps';
import { MonthGrid } from './MonthGrid';
import { MonthNavigation } from './MonthNavigation';
import { MonthStats } from './MonthStats';
import { useHottestEvents } from './useHottestEvents';

/**
 * Goes to both the hook that gets the events and the rail that shows them, so the two limits can't
 * drift apart.
 */
const RAIL_LIMIT = 5;

/** Lineup in wide windows: the month next to the day's events. */
export function WideLineupLayout({
  lineup,
  search,
  head,
  errorMessage,
  dayHeader,
  onToday,
}: LineupLayoutProps) {
  const colors = useColors();
  // Lets a change of day send the list back to its top. It is null while a search is active, since
  // the list isn't mounted then, hence the optional call below.
  const list = useRef<LineupListRef>(null);
  // Has to stay above the search branch in the JSX: hooks must run on every render, so this one
  // also runs while results cover the rail.
  const hottestEvents = useHottestEvents(lineup.refreshKey, RAIL_LIMIT);
  const { day, today, month, daysWithEvents } = lineup;
  return (
    <Column max={COLUMN_WIDTH.browse + 2 * GUTTER} style={styles.page}>
      <View style={styles.top}>
        <View style={styles.inset}>{head}</View>
        <LineupFilterRow {...lineup} />
      </View>
      {search.isActive ? (
        <ScrollView
          keyboardShouldPersistTaps="handled"
          keyboardDismissMode="on-drag"
          contentContainerStyle={styles.results}
        >
          <LineupSearchResults search={search} lineup={lineup} />
        </ScrollView>
      ) : (
        <View style={styles.both}>
          <ScrollView
            showsVerticalScrollIndicator={false}
            style={styles.aside}
            contentContainerStyle={styles.asideInside}
          >
            <View
              style={[
                styles.month,
                {
                  backgroundColor: colors.surface,
                  borderColor: colors.edge,
                  borderTopColor: colors.edgeTop,
                },
              ]}
            >
              <MonthNavigation month={month} onSwitchMonth={lineup.switchMonth} onToday={onToday} />
              <MonthGrid
                month={month}
                selected={day}
                today={today}
                daysWithEvents={daysWithEvents}
                onSelect={lineup.select}
              />
            </View>
            {errorMessage}
            <MonthStats lineup={lineup} />
            <LineupRail {...hottestEvents} limit={RAIL_LIMIT} />
          </ScrollView>
          <View style={styles.day}>
            <LineupList
              ref={list}
              lineup={lineup}
              onSelectDay={() => list.current?.scrollToOffset({ offset: 0, animated: true })}
              header={<View style={styles.dayHead}>{dayHeader}</View>}
            />
          </View>
        </View>
      )}
    </Column>
  );
}

/**
 * `minHeight: 0` lets the flex boxes shrink below their content, so that the scroll views scroll
 * inside the window. The aside keeps its 356 while the day column takes the remaining width.
 */
const styles = StyleSheet.create({
  page: { flex: 1, minHeight: 0 },
  top: { gap: SPACING.sm, paddingTop: SPACING.sm },
  inset: { paddingHorizontal: GUTTER, gap: ROW_GAP },
  both: { flex: 1, minHeight: 0, flexDirection: 'row', paddingTop: ROW_GAP },
  aside: { flexGrow: 0, flexShrink: 0, flexBasis: 356 },
  asideInside: { paddingLeft: GUTTER, gap: GUTTER, paddingBottom: GUTTER },
  month: { padding: SPACING.md, paddingTop: SPACING.xs, borderWidth: 1, borderRadius: 22 },
  day: { flex: 1, minWidth: 0 },
  dayHead: { paddingHorizontal: GUTTER },
  results: { width: '100%', maxWidth: COLUMN_WIDTH.feed, padding: GUTTER, paddingBottom: PAGE_BOTTOM_SPACE },
});
