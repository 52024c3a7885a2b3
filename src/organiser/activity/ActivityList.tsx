/*
 * Loads what people did in pages and lists it under day headings, with a row of chips to narrow it
 * by kind. The hook owns the chosen filter and the paged read; the component draws what the hook
 * returns and sends chip changes, retries, refreshes and the end of scrolling back to it. The
 * caller therefore has to call the hook itself and pass its whole result on. The event id travels
 * in that result, so the read and the wording of the chips can't disagree about the scope.
 */
import { type ReactElement, useState } from 'react';
import { FlatList, StyleSheet } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { HostActivity, type HostDeed } from '../../data/events/hostActivity';
import { usePages } from '../../data/kit/usePages';
import { SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { Text } from '../../ui/Text';
import { useListEnd } from '../../ui/useListEnd';
import { ActivityRow } from './ActivityRow';
import { AROUND_HOST, AT_EVENT, type DeedFilter, type DeedLook, dayTitle } from './deeds';

/** What people did at one event of the signed-in host, or at all of them; a list shows it by kind. */
export function useActivity(eventId?: string) {
  const [filter, setFilter] = useState<DeedFilter>('all');
  // "All" is a choice of the chips and not a kind, so the read gets undefined for it.
  const kind = filter === 'all' ? undefined : filter;
  const deeds = usePages<HostDeed>(
    `activity ${eventId ?? 'all'}`,
    ({ size, after }) => HostActivity.read({ eventId, kind, size, after }),
    { part: filter, size: 50, most: 200 },
  );
  return { eventId, deeds, filter, setFilter };
}

interface ActivityListProps {
  /**
   * Typed from the hook, so a field added to its result reaches the list without a second
   * declaration. The caller keeps the same object and can reload the rows from outside.
   */
  activity: ReturnType<typeof useActivity>;
  empty: ReactElement;
}

export function ActivityList({ activity: { eventId, deeds, filter, setFilter }, empty }: ActivityListProps) {
  // Headings and rows share this one time. It is also the list's extraData, because a new minute
  // can change a heading while the rows stay the same.
  const now = useMinute();
  const listEnd = useListEnd();
  // The two looks offer different chips: ratings can be filtered at one event, follows among
  // everything that reaches the host.
  const look: DeedLook = eventId ? AT_EVENT : AROUND_HOST;
  // A heading is drawn at index 0 and wherever the title differs from that of the row before. Rows
  // from today, today and yesterday get headings at 0 and 2. This relies on rows sorted by time;
  // unsorted ones would repeat a heading.
  const titleAt = (at: number) => dayTitle(deeds.rows[at].created_at, now);
  return (
    <>
      <ChipRow
        label="What people did"
        all="all"
        options={Object.entries(look.filters).map(([key, label]) => ({
          key: key as DeedFilter,
          label,
          ...(key !== 'all' && look.signs[key as keyof DeedLook['signs']]),
        }))}
        value={filter}
        onChange={setFilter}
        gutter={SPACING.lg}
        style={styles.filters}
      />
      <FlatList
        data={deeds.rows}
        extraData={now}
        keyExtractor={({ id }) => id}
        renderItem={({ item, index }) => (
          <>
            {(!index || titleAt(index) !== titleAt(index - 1)) && (
              <Text variant="over" color="muted" accessibilityRole="header" style={styles.day}>
                {titleAt(index)}
              </Text>
            )}
            <ActivityRow
              deed={item}
              sign={look.signs[item.kind]}
              isAtEvent={!!eventId}
              // Reviews are written for the host, who reads them nowhere else.
              isWhole={filter === 'rating'}
              now={now}
            />
          </>
        )}
        ListHeaderComponent={
          deeds.state === 'error' ? (
            <InlineError title="Activity could not be loaded" onRetry={deeds.reload} style={styles.error} />
          ) : undefined
        }
        ListEmptyComponent={
          deeds.state === 'error' ? undefined : <ListStates state={deeds.state} empty={empty} />
        }
        onEndReached={deeds.more}
        onEndReachedThreshold={0.8}
        refreshControl={<PullToRefresh refreshing={deeds.isRefreshing} onRefresh={deeds.refresh} />}
        contentContainerStyle={listEnd}
      />
    </>
  );
}

const styles = StyleSheet.create({
  filters: { paddingVertical: SPACING.sm, flexGrow: 0 },
  day: { paddingHorizontal: SPACING.lg, paddingTop: SPACING.md, paddingBottom: SPACING.xs },
  error: { marginHorizontal: SPACING.lg, marginVertical: SPACING.sm },
});
