import { type ReactNode, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { GUTTER, ROW_GAP, SPACING } from '../../theme';
import { Column } from '../../ui/Column';
import { GlassView } from '../../ui/glass/GlassView';
import { FadeInView } from '../../ui/motion/FadeInView';
import { ToastsBelow } from '../../ui/toast/ToastsBelow';
import { LineupFilters } from './LineupFilters';
import { LineupList, type LineupListRef } from './LineupList';
import { LineupRail } from './LineupRail';
import { LineupSearch } from './LineupSearch';
import type { LineupParts } from './lineupParts';
import { MonthBar } from './MonthBar';
import { MonthGrid } from './MonthGrid';
import { WeekStrip } from './WeekStrip';

const RAIL_LIMIT = 3;

interface Props extends LineupParts {
  field: ReactNode;
}

/** The lineup on phones: the chosen day's week, which unfolds to its month, and below it the day. */
export function MonthAboveDay({ lineup, search, head, field, fault, dayHead }: Props) {
  const [isMonthOpen, setMonthOpen] = useState(false);
  const list = useRef<LineupListRef>(null);
  const dayAt = useRef(0);
  const { day, today, month, dots } = lineup;
  const days = { selected: day, today, dots };
  const toDay = () => list.current?.scrollToOffset({ offset: dayAt.current, animated: true });
  const top = (
    <View style={styles.top}>
      <View style={styles.inset}>
        {head}
        {field}
      </View>
      <LineupFilters {...lineup} />
      <ToastsBelow />
    </View>
  );
  const calendar = (
    <>
      <View style={styles.inset}>
        <MonthBar
          month={month}
          onSwitch={lineup.switchMonth}
          fold={{ isOpen: isMonthOpen, onToggle: () => setMonthOpen(!isMonthOpen) }}
        />
      </View>
      <View>
        <WeekStrip month={month} {...days} onSelect={lineup.select} />
        <ToastsBelow />
      </View>
      {isMonthOpen && (
        <FadeInView style={styles.inset}>
          <GlassView style={styles.grid}>
            <MonthGrid
              month={month}
              {...days}
              onSelect={(next) => {
                lineup.select(next);
                setMonthOpen(false);
              }}
            />
          </GlassView>
        </FadeInView>
      )}
      <View style={styles.inset}>
        {fault}
        <LineupRail turn={lineup.turn} limit={RAIL_LIMIT} />
      </View>
      <View
        style={styles.inset}
        onLayout={({ nativeEvent }) => {
          dayAt.current = nativeEvent.layout.y - SPACING.sm;
        }}
      >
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
        onLeap={toDay}
        header={
          <View style={styles.head}>
            {top}
            {search.isActive ? (
              <View style={styles.inset}>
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
  top: { gap: SPACING.sm, paddingTop: SPACING.sm },
  head: { gap: ROW_GAP, paddingBottom: ROW_GAP },
  inset: { paddingHorizontal: GUTTER, gap: ROW_GAP },
  grid: { padding: SPACING.sm },
});
