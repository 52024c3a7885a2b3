import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { GUTTER, ROW_GAP, SPACING } from '../../theme';
import { Column } from '../../ui/Column';
import { FadeInView } from '../../ui/motion/FadeInView';
import { ToastsBelow } from '../../ui/toast/ToastsBelow';
import { LineupFilters } from './LineupFilters';
import { LineupList, type LineupListRef } from './LineupList';
import { LineupRail } from './LineupRail';
import { LineupSearch } from './LineupSearch';
import type { LineupParts } from './lineupParts';
import { MonthBar } from './MonthBar';
import { MonthGrid } from './MonthGrid';
import { MonthStats } from './MonthStats';
import { useHottest } from './useHottest';
import { WeekStrip } from './WeekStrip';

const RAIL_LIMIT = 3;

/** The lineup on phones: the chosen day's week, which unfolds to its month, and below it the day. */
export function MonthAboveDay({ lineup, search, head, fault, dayHead, onToday }: LineupParts) {
  const [isMonthOpen, setMonthOpen] = useState(false);
  const list = useRef<LineupListRef>(null);
  const dayAt = useRef(0);
  const hottest = useHottest(lineup.turn, RAIL_LIMIT);
  const { day, today, month, dots } = lineup;
  const days = { selected: day, today, dots };
  const calendar = (
    <>
      <View>
        <View style={styles.inset}>
          <MonthBar
            month={month}
            onSwitch={lineup.switchMonth}
            onToday={onToday}
            fold={{ isOpen: isMonthOpen, onToggle: () => setMonthOpen(!isMonthOpen) }}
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
        <ToastsBelow />
      </View>
      <View
        style={styles.inset}
        onLayout={({ nativeEvent }) => {
          dayAt.current = nativeEvent.layout.y - SPACING.sm;
        }}
      >
        {fault}
        {dayHead}
      </View>
    </>
  );
  return (
    <Column style={styles.page}>
      <LineupList
        ref={list}
        lineup={lineup}
        isCovered={search.isActive}
        onLeap={() => list.current?.scrollToOffset({ offset: dayAt.current, animated: true })}
        rail={<LineupRail {...hottest} limit={RAIL_LIMIT} />}
        header={
          <View style={styles.head}>
            <View style={styles.inset}>{head}</View>
            <LineupFilters {...lineup} />
            {search.isActive ? (
              <View style={[styles.inset, styles.results]}>
                <LineupSearch search={search} lineup={lineup} />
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
