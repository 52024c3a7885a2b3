import { FlashList, type FlashListRef } from '@shopify/flash-list';
import type { ReactElement, Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Event } from '../../data/records';
import { openEvent } from '../../shell/doors';
import { GUTTER, PAGE_END, ROW_GAP, SPACING } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { rowNames } from '../../ui/rowNames';
import { SectionHeader } from '../../ui/SectionHeader';
import { Skeleton } from '../../ui/Skeleton';
import { CalEventCard } from '../CalEventCard';
import { countOf, firstDay, monthName } from './days';
import { MonthStats } from './MonthStats';
import { UpcomingStrip } from './UpcomingStrip';
import type { Lineup } from './useLineup';

type Row =
  | { key: string; kind: 'event'; event: Event; isOfDay: boolean }
  | { key: string; kind: 'more' | 'upcoming' | 'month' | 'fault' };

const NAMES = rowNames<Row>(
  ({ key }) => key,
  ({ kind }) => kind,
);

/** The day's events, then what begins next and the whole month. */
function rowsOf({ ofDay, ofMonth, figures }: Lineup): Row[] {
  const cards = (events: Event[], isOfDay: boolean) =>
    events.map(
      (event): Row => ({
        key: `${isOfDay ? 'day' : 'month'}:${event.id}`,
        kind: 'event',
        event,
        isOfDay,
      }),
    );
  const rows = cards(ofDay.rows, true);
  if (ofDay.hasMore) return [...rows, { key: 'more', kind: 'more' }];
  if (ofDay.state === 'loading' && !rows.length) return rows;
  rows.push({ key: 'upcoming', kind: 'upcoming' });
  if (!figures.total || (ofMonth.state === 'ready' && !ofMonth.total)) return rows;
  rows.push({ key: 'month', kind: 'month' }, ...cards(ofMonth.rows, false));
  if (ofMonth.state === 'error') rows.push({ key: 'fault', kind: 'fault' });
  else if (ofMonth.state === 'loading' || ofMonth.hasMore) rows.push({ key: 'more', kind: 'more' });
  return rows;
}

interface Props {
  lineup: Lineup;
  header: ReactElement;
  /** Something else stands in the header, and no events under it. */
  isCovered?: boolean;
  /** The month's numbers stand elsewhere. */
  isBesideMonth?: boolean;
  /** A day was chosen far below. */
  onLeap: () => void;
  ref?: Ref<FlashListRef<Row>>;
}

export type LineupListRef = FlashListRef<Row>;

export function LineupList({ lineup, header, isCovered = false, isBesideMonth = false, onLeap, ref }: Props) {
  const { figures, month, ofMonth } = lineup;
  const leap = (day: string) => {
    lineup.select(day);
    onLeap();
  };
  const draw = (row: Row) => {
    switch (row.kind) {
      case 'event':
        return (
          <CalEventCard
            event={row.event}
            showDate={!row.isOfDay || row.event.event_date !== lineup.day}
            onPress={row.isOfDay ? openEvent : ({ event_date }) => event_date && leap(event_date)}
          />
        );
      case 'upcoming':
        return <UpcomingStrip turn={lineup.turn} onSelect={leap} />;
      case 'month':
        return (
          <View style={styles.month}>
            <SectionHeader
              title={`All of ${monthName(firstDay(month)).slice(0, 3)}`}
              count={ofMonth.total ? countOf(ofMonth.total) : ''}
            />
            {!isBesideMonth && <MonthStats figures={figures} />}
          </View>
        );
      case 'more':
        return <Skeleton height={102} radius={18} />;
      case 'fault':
        return <InlineError title="The month could not be loaded" onRetry={ofMonth.reload} />;
    }
  };
  return (
    <FlashList
      ref={ref}
      data={isCovered ? [] : rowsOf(lineup)}
      extraData={lineup}
      {...NAMES}
      renderItem={({ item }) => <View style={styles.row}>{draw(item)}</View>}
      ListHeaderComponent={header}
      onEndReached={isCovered ? undefined : lineup.more}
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
  inside: { paddingBottom: PAGE_END },
  row: { paddingHorizontal: GUTTER, paddingBottom: ROW_GAP },
  month: { gap: SPACING.sm },
});
