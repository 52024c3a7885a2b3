import { type ComponentProps, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { hasDoor } from '../../shell/doors';
import { COLUMN, GUTTER, PAGE_END, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Column } from '../../ui/Column';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { GlassView } from '../../ui/glass/GlassView';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { FadeInView } from '../../ui/motion/FadeInView';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { Page } from '../../ui/Page';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { SearchField } from '../../ui/SearchField';
import { ToastsBelow } from '../../ui/toast/ToastsBelow';
import { useWindow } from '../../ui/useWindow';
import { useSearch } from '../search/useSearch';
import { DayHead } from './DayHead';
import { DayState } from './DayState';
import { isInMonth } from './days';
import { LineupFilters } from './LineupFilters';
import { LineupList, type LineupListRef } from './LineupList';
import { LineupRail } from './LineupRail';
import { LineupSearch } from './LineupSearch';
import { MonthBar } from './MonthBar';
import { MonthGrid } from './MonthGrid';
import { MonthStats } from './MonthStats';
import { useLineup } from './useLineup';
import { WeekStrip } from './WeekStrip';

const SHORTEST = 2;
const RAIL_ON_PHONES = 3;

/** The tab "Lineup": what is on, day by day. */
export default function CalendarPage() {
  return (
    <Page background={<LiquidBackground intensity={0.8} />}>
      <ErrorBoundary label="Calendar">
        <Calendar />
      </ErrorBoundary>
    </Page>
  );
}

function Calendar() {
  const { wide } = useWindow();
  const roles = useRoles();
  const lineup = useLineup();
  const [typed, setTyped] = useState('');
  const search = useSearch(typed, SHORTEST);
  const [isMonthOpen, setMonthOpen] = useState(false);
  const list = useRef<LineupListRef>(null);
  const dayAt = useRef(0);

  const { day, today, month, dots, numbers, figures, ofDay } = lineup;
  const toDay = () => list.current?.scrollToOffset({ offset: dayAt.current, animated: true });
  const days = { selected: day, today, dots };

  const field = (
    <SearchField
      value={typed}
      onChangeText={setTyped}
      label="Search events"
      placeholder={wide ? 'Search all yolvs — title, venue, city…' : 'Search events…'}
      style={wide && styles.field}
    />
  );
  const head = (
    <ScreenHeader
      title="Lineup"
      caption="Your Yolv Schedule"
      gutter={0}
      actions={
        <>
          {wide && field}
          {!isInMonth(today, month) && <Button kind="small" label="Today" onPress={lineup.goToToday} />}
          {hasDoor('postEvent') && (
            <IconButton kind="framed" icon="plus" label="Add a Yolv" onPress={lineup.post} />
          )}
        </>
      }
    />
  );
  // What is known of the month stands, and the day says that nothing new comes.
  const fault = numbers.state === 'error' && !(numbers.isRead && ofDay.state === 'error') && (
    <InlineError title="This month could not be loaded" onRetry={numbers.reload} />
  );
  const dayHead = (
    <>
      <DayHead day={day} total={ofDay.state === 'ready' || ofDay.total ? ofDay.total : undefined} />
      <DayState lineup={lineup} />
    </>
  );

  if (wide) {
    return (
      <Column max={COLUMN.browse + 2 * GUTTER} style={styles.page}>
        <View style={styles.top}>
          <View style={styles.inset}>{head}</View>
          <LineupFilters {...lineup} />
        </View>
        {search.isActive ? (
          <ScrollView
            keyboardShouldPersistTaps="handled"
            keyboardDismissMode="on-drag"
            contentContainerStyle={styles.results}
          >
            <LineupSearch search={search} lineup={lineup} />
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
                    backgroundColor: roles.surface,
                    borderColor: roles.edge,
                    borderTopColor: roles.edgeTop,
                  },
                ]}
              >
                <MonthBar month={month} onSwitch={lineup.switchMonth} />
                <MonthGrid month={month} {...days} onSelect={lineup.select} />
              </View>
              {fault}
              {figures.total > 0 && <MonthStats figures={figures} />}
              <Rail turn={lineup.turn} />
            </ScrollView>
            <View style={styles.day}>
              <LineupList
                ref={list}
                lineup={lineup}
                isBesideMonth
                onLeap={toDay}
                header={<View style={styles.dayHead}>{dayHead}</View>}
              />
            </View>
          </View>
        )}
      </Column>
    );
  }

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
        <WeekStrip {...days} onSelect={lineup.select} />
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
        <Rail turn={lineup.turn} limit={RAIL_ON_PHONES} />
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

function Rail(props: ComponentProps<typeof LineupRail>) {
  return (
    <ErrorBoundary label="The Lineup" inline>
      <LineupRail {...props} />
    </ErrorBoundary>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, minHeight: 0 },
  top: { gap: SPACING.sm, paddingTop: SPACING.sm },
  head: { gap: ROW_GAP, paddingBottom: ROW_GAP },
  inset: { paddingHorizontal: GUTTER, gap: ROW_GAP },
  field: { width: 420, flexShrink: 1 },
  grid: { padding: SPACING.sm },
  both: { flex: 1, minHeight: 0, flexDirection: 'row', paddingTop: ROW_GAP },
  aside: { flexGrow: 0, flexShrink: 0, flexBasis: 356 },
  asideInside: { paddingLeft: GUTTER, gap: GUTTER, paddingBottom: GUTTER },
  month: { padding: SPACING.md, paddingTop: SPACING.xs, borderWidth: 1, borderRadius: 22 },
  day: { flex: 1, minWidth: 0 },
  dayHead: { paddingHorizontal: GUTTER, paddingBottom: ROW_GAP, gap: ROW_GAP },
  results: { width: '100%', maxWidth: COLUMN.feed, padding: GUTTER, paddingBottom: PAGE_END },
});
