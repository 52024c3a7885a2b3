/*
 * Turns the lineup state into one flat list of rows, so that the day's events, the sections
 * between them and the month's events scroll together under the header. `toLineupRows` decides
 * which rows exist and in what order, and `renderRow` draws each by its kind. Reaching the end
 * calls `lineup.more`, and the new state then produces longer rows.
 */
import { FlashList, type FlashListRef } from '@shopify/flash-list';
import type { ReactElement, Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Event } from '../../data/records';
import { openEvent } from '../../shell/screens';
import { GUTTER, PAGE_BOTTOM_SPACE } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { listRowKeys } from '../../ui/listRowKeys';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { Text } from '../../ui/Text';
import { CalEventCard, EventRowSkeleton } from '../CalEventCard';
import { MonthEventsToggle } from './MonthEventsToggle';
import { UpcomingStrip } from './UpcomingStrip';
import type { LineupState } from './useLineup';

/**
 * Event rows carry their event; the other kinds need no data of their own and occur at most once,
 * so their kind also serves as their key.
 */
type Row =
  | { key: string; kind: 'event'; event: Event; isOfDay: boolean }
  | { key: string; kind: 'rail' | 'more' | 'upcoming' | 'month' | 'none' | 'error' };

const ROW_KEYS = listRowKeys<Row>(
  ({ key }) => key,
  ({ kind }) => kind,
);

/** Number of events shown above the ranking. */
const RAIL_POSITION = 5;

/** Returns the day's events, the next ones, and the whole month if expanded. */
function toLineupRows(
  { dayEvents, monthEvents, monthStats, isMonthListed }: LineupState,
  hasRail: boolean,
): Row[] {
  // The same event can be listed under the day and again under the month. The prefix keeps the two
  // keys apart, as in "day:7" and "month:7".
  const cards = (events: Event[], isOfDay: boolean) =>
    events.map(
      (event): Row => ({
        key: `${isOfDay ? 'day' : 'month'}:${event.id}`,
        kind: 'event',
        event,
        isOfDay,
      }),
    );
  const section = (kind: Exclude<Row['kind'], 'event'>): Row => ({ key: kind, kind });
  const rows = cards(dayEvents.rows, true);
  // Until the first events arrive, the sections stay away too, so they don't appear and then get
  // pushed down.
  if (dayEvents.state === 'loading' && !rows.length) return rows;
  // With 8 events the rail becomes the sixth row. With 2 it follows both, because `splice` limits
  // a start beyond the end to the array's length.
  if (hasRail) rows.splice(RAIL_POSITION, 0, section('rail'));
  // What follows the day's events waits until all of them are loaded, since further ones are
  // inserted before it.
  if (dayEvents.hasMore) return [...rows, section('more')];
  rows.push(section('upcoming'));
  // A month without events gets no toggle, and so no list to expand.
  if (!monthStats.total) return rows;
  rows.push(section('month'));
  if (!isMonthListed) return rows;
  rows.push(...cards(monthEvents.rows, false));
  // The error is checked first, so a failed month shows its retry even if `hasMore` is still set;
  // rows already loaded stay above it. "None" needs a finished read that found nothing.
  if (monthEvents.state === 'error') rows.push(section('error'));
  else if (monthEvents.state === 'loading' || monthEvents.hasMore) rows.push(section('more'));
  else if (!monthEvents.rows.length) rows.push(section('none'));
  return rows;
}

interface Props {
  lineup: LineupState;
  header: ReactElement;
  /** Ranking of popular events; omitted if it is shown elsewhere. */
  rail?: ReactElement;
  /** Hides the events because the header shows other content. */
  isHidden?: boolean;
  /** Called when the user selects a day in a row far below the calendar. */
  onSelectDay: () => void;
  ref?: Ref<FlashListRef<Row>>;
}

export type LineupListRef = FlashListRef<Row>;

export function LineupList({ lineup, header, rail, isHidden = false, onSelectDay, ref }: Props) {
  // For the strip and the month's rows. The day is selected before the caller is told.
  const selectDay = (day: string) => {
    lineup.select(day);
    onSelectDay();
  };
  const renderRow = (row: Row) => {
    switch (row.kind) {
      case 'event':
        // A day's event opens on press, while one from the month selects its date, and does
        // nothing if it has none. A day's event shows its date only if that differs from the
        // selected day.
        return (
          <CalEventCard
            event={row.event}
            showDate={!row.isOfDay || row.event.event_date !== lineup.day}
            onPress={row.isOfDay ? openEvent : ({ event_date }) => event_date && selectDay(event_date)}
          />
        );
      case 'rail':
        return <View style={styles.section}>{rail}</View>;
      case 'upcoming':
        return (
          <View style={styles.section}>
            <UpcomingStrip day={lineup.day} refreshKey={lineup.refreshKey} onSelect={selectDay} />
          </View>
        );
      case 'month':
        return <MonthEventsToggle lineup={lineup} />;
      case 'more':
        return <EventRowSkeleton />;
      case 'none':
        return <Text variant="caption">No yolvs match in this month</Text>;
      case 'error':
        return <InlineError title="The month could not be loaded" onRetry={lineup.monthEvents.reload} />;
    }
  };
  // When hidden, the list keeps its header and pull to refresh but has no rows and no end handler,
  // as an empty list would reach its end at once and load more. `extraData` makes rows follow
  // changes in the lineup that their own data doesn't show, such as the selected day.
  return (
    <FlashList
      ref={ref}
      data={isHidden ? [] : toLineupRows(lineup, !!rail)}
      extraData={lineup}
      {...ROW_KEYS}
      renderItem={({ item }) => <View style={styles.row}>{renderRow(item)}</View>}
      ListHeaderComponent={header}
      onEndReached={isHidden ? undefined : lineup.more}
      onEndReachedThreshold={0.5}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      showsVerticalScrollIndicator={false}
      maintainVisibleContentPosition={{ disabled: true }}
      refreshControl={<PullToRefresh refreshing={lineup.isRefreshing} onRefresh={lineup.refresh} />}
      contentContainerStyle={styles.inside}
    />
  );
}

const styles = StyleSheet.create({
  inside: { paddingBottom: PAGE_BOTTOM_SPACE },
  row: { paddingHorizontal: GUTTER },
  section: { paddingTop: GUTTER },
});
