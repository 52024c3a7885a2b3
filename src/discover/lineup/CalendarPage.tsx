/*
 * Builds the parts of the calendar screen once and hands them to one of two layouts, depending on
 * the window's width. The lineup state comes from a single `useLineup` call, so the header, day,
 * filters and lists work on the same selection. The search text is kept here, above both layouts,
 * and searches within the lineup's current filter.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { ScreenContainer } from '../../ui/ScreenContainer';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { SearchField } from '../../ui/SearchField';
import { useWindow } from '../../ui/useWindow';
import { useSearch } from '../search/useSearch';
import { DayHeader } from './DayHeader';
import { DayPlaceholder } from './DayPlaceholder';
import { isDayInMonth, searchFilterOf } from './lineupDays';
import { NarrowLineupLayout } from './NarrowLineupLayout';
import { useLineup } from './useLineup';
import { WideLineupLayout } from './WideLineupLayout';

const MIN_QUERY_LENGTH = 2;

/** The "Lineup" tab: events by day. */
export default function CalendarPage() {
  return (
    <ScreenContainer background={<LiquidBackground intensity={0.8} />}>
      <ErrorBoundary label="Calendar">
        <CalendarContent />
      </ErrorBoundary>
    </ScreenContainer>
  );
}

/**
 * Being its own component inside the ErrorBoundary matters: errors thrown by these hooks while
 * rendering reach that boundary, which they wouldn't if CalendarPage called the hooks itself.
 */
function CalendarContent() {
  const { isWide } = useWindow();
  const lineup = useLineup();
  const [query, setQuery] = useState('');
  const [isSearchOpen, setSearchOpen] = useState(false);
  const search = useSearch(query, MIN_QUERY_LENGTH, searchFilterOf(lineup.filter));
  const { day, today, month, numbers, dayEvents } = lineup;

  // Text in the field is enough to keep the search open on a narrow window, for example when it
  // was typed while the window was wide.
  const isSearching = !isWide && (isSearchOpen || !!query);
  // Both values must be reset. With text left in `query`, `isSearching` would stay true and the
  // field would not close.
  const closeSearch = () => {
    setQuery('');
    setSearchOpen(false);
  };

  const field = (
    <SearchField
      value={query}
      onChangeText={setQuery}
      label="Search events"
      placeholder={isWide ? 'Search all yolvs — title, venue, city…' : 'Search events…'}
      pill={!isWide}
      autoFocus={!isWide}
      style={isWide ? styles.field : styles.grow}
    />
  );
  const head = isSearching ? (
    <View style={styles.search}>
      {field}
      <IconButton icon="x" size={40} label="Close search" onPress={closeSearch} />
    </View>
  ) : (
    <ScreenHeader
      title="Lineup"
      caption="Your Yolv Schedule"
      gutter={0}
      actions={
        <>
          {isWide ? (
            field
          ) : (
            <IconButton icon="search" size={40} label="Search events" onPress={() => setSearchOpen(true)} />
          )}
          <IconButton kind="framed" icon="plus" size={40} label="Add a Yolv" onPress={lineup.post} />
        </>
      }
    />
  );
  // If the month is already loaded, a failed day shows its own error message, which is enough.
  const errorMessage = numbers.state === 'error' && !(numbers.isRead && dayEvents.state === 'error') && (
    <InlineError title="This month could not be loaded" onRetry={numbers.reload} />
  );
  // A total of 0 is passed on only when the day is ready. Before that it becomes undefined, so the
  // header doesn't announce an empty day too early; a total above 0 is shown in any state.
  const dayHeader = (
    <>
      <DayHeader
        day={day}
        total={dayEvents.state === 'ready' || dayEvents.total ? dayEvents.total : undefined}
      />
      <DayPlaceholder lineup={lineup} />
    </>
  );

  // Undefined while today's month is shown, which tells the layout that there is nothing to go
  // back to.
  const onToday = isDayInMonth(today, month) ? undefined : lineup.goToToday;
  const layoutProps = { lineup, search, head, errorMessage, dayHeader, onToday };
  return isWide ? <WideLineupLayout {...layoutProps} /> : <NarrowLineupLayout {...layoutProps} />;
}

const styles = StyleSheet.create({
  field: { width: 420, flexShrink: 1 },
  grow: { flex: 1 },
  search: { minHeight: 52, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
});
