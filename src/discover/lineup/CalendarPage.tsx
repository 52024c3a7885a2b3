import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { hasDoor } from '../../shell/doors';
import { Button } from '../../ui/Button';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { Page } from '../../ui/Page';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { SearchField } from '../../ui/SearchField';
import { useWindow } from '../../ui/useWindow';
import { useSearch } from '../search/useSearch';
import { DayHead } from './DayHead';
import { DayState } from './DayState';
import { isInMonth, wantedBy } from './days';
import { MonthAboveDay } from './MonthAboveDay';
import { MonthBesideDay } from './MonthBesideDay';
import { useLineup } from './useLineup';

const SHORTEST = 2;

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
  const lineup = useLineup();
  const [typed, setTyped] = useState('');
  const search = useSearch(typed, SHORTEST, wantedBy(lineup.filter));
  const { day, today, month, numbers, ofDay } = lineup;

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

  const parts = { lineup, search, head, fault, dayHead };
  return wide ? <MonthBesideDay {...parts} /> : <MonthAboveDay {...parts} field={field} />;
}

const styles = StyleSheet.create({ field: { width: 420, flexShrink: 1 } });
