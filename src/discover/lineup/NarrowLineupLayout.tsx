import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { GUTTER, ROW_GAP, SPACING } from '../../theme';
import { Column } from '../../ui/Column';
import { FadeInView } from '../../ui/motion/FadeInView';
import { ToastObstacle } from '../../ui/toast/ToastObstacle';
import { LineupFilterRow } from './LineupFilterRow';
import { LineupList, type LineupListRef } from './LineupList';
import { LineupRail } from './LineupRail';
import { LineupSearchResults } from './LineupSearchResults';
import type { LineupLayoutProps } from './lineupLayoutProps';
import { MonthGrid } from './MonthGrid';
import { MonthNavigation } from './MonthNavigation';
import { MonthStats } from './MonthStats';
import { useHottestEvents } from './useHottestEvents';
import { WeekStrip } from './WeekStrip';

const RAIL_LIMIT = 3;

/** Lineup on phones: the week, which expands to a month, above the day's events. */
export function NarrowLineupLayout({
  lineup,
  search,
  head,
  errorMessage,
  dayHeader,
  onToday,
}: LineupLayoutProps) {
  const [isMonthOpen, setMonthOpen] = useState(false);
  const list = useRef<LineupListRef>(null);
  const dayOffset = useRef(0);
  const hottestEvents = useHottestEvents(lineup.refreshKey, RAIL_LIMIT);
  const { day, today, month, daysWithEvents } = lineup;
  const days = { selected: day, today, daysWithEvents };
  const calendar = (
    <>
      <View>
        <View style={styles.inset}>
          <MonthNavigation
            month={month}
            onSwitchMonth={lineup.switchMonth}
            onToday={onToday}
            expansion={{ isOpen: isMonthOpen, onToggle: () => setMonthOpen(!isMonthOpen) }}
          />
        </View>
        {isMonthOpen ? (
          <FadeInView style={[styles.inset, styles.month]}>
            <MonthGrid
              month={month}
              {...days}
              onSelect={(next) => {
                lineup.select(next);
                setMonthOpen(false);
              }}
            />
            <MonthStats lineup={lineup} />
          </FadeInView>
        ) : (
          <WeekStrip month={month} {...days} onSelect={lineup.select} />
        )}
        <ToastObstacle />
      </View>
      <View
        style={styles.inset}
        onLayout={({ nativeEvent }) => {
          dayOffset.current = nativeEvent.layout.y - SPACING.sm;
        }}
      >
        {errorMessage}
        {dayHeader}
      </View>
    </>
  );
  return (
    <Column style={styles.page}>
      <LineupList
        ref={list}
        lineup={lineup}
        isHidden={search.isActive}
        onSelectDay={() => list.current?.scrollToOffset({ offset: dayOffset.current, animated: true })}
        rail={<LineupRail {...hottestEvents} limit={RAIL_LIMIT} />}
        header={
          <View style={styles.head}>
            <View style={styles.inset}>{head}</View>
            <LineupFilterRow {...lineup} />
            {search.isActive ? (
              <View style={[styles.inset, styles.results]}>
                <LineupSearchResults search={search} lineup={lineup} />
              </View>
            ) : (
              calendar
            )}
          </View>
        }
      />
    </Column>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, minHeight: 0 },
  head: { gap: SPACING.sm, paddingTop: SPACING.sm },
  inset: { paddingHorizontal: GUTTER },
  month: { gap: SPACING.sm },
  results: { paddingTop: ROW_GAP },
});
