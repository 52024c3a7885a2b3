/*
 * Fetches activity page by page and lists it under day headings, filtered by the chips on top. The
 * hook holds the filter and the fetched pages, and the component is a view of the hook's result,
 * so a screen calls the hook first and passes the result in. That split lets a screen reload the
 * rows for reasons of its own, as the live tab does on a broadcast. Whether an event id was given
 * decides the display, the row layout and the scope of the read together.
 */
import { type ReactElement, useState } from 'react';
import { FlatList, StyleSheet } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { HostActivity, type HostActivityItem } from '../../data/events/hostActivity';
import { usePages } from '../../data/kit/usePages';
import { SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { Text } from '../../ui/Text';
import { useListBottomPadding } from '../../ui/useListBottomPadding';
import { ActivityRow } from './ActivityRow';
import {
  type ActivityDisplay,
  type ActivityFilter,
  activityDayTitle,
  EVENT_ACTIVITY_DISPLAY,
  HOST_ACTIVITY_DISPLAY,
} from './hostActivityText';

/** Fetches the activity at one event, or at all events of the host; filtered by type. */
export function useHostActivity(eventId?: string) {
  const [filter, setFilter] = useState<ActivityFilter>('all');
  // The read knows kinds but no "all", so that choice is passed as undefined, which sets no kind.
  const kind = filter === 'all' ? undefined : filter;
  // The first argument names the event but not the filter, so the filter is given separately as
  // refetchKey. Leaving it out would tie rows of different kinds to the same key.
  const activities = usePages<HostActivityItem>(
    `activity ${eventId ?? 'all'}`,
    ({ size, after }) => HostActivity.read({ eventId, kind, size, after }),
    { refetchKey: filter, size: 50, maxRows: 200 },
  );
  // The event id is returned along with the rows, so the list can't be given an id other than the
  // one that was read.
  return { eventId, activities, filter, setFilter };
}

interface HostActivityListProps {
  /**
   * Follows the hook's return type; the object is made by the screen and passed in whole.
   */
  activity: ReturnType<typeof useHostActivity>;
  empty: ReactElement;
  /** Refreshes what is shown beside the list. */
  onRefresh?: () => void;
}

/**
 * A failed load shows its error in the list header, above any rows already there. The empty state
 * is left out in that case, so a failure doesn't read as a lack of activity.
 */
export function HostActivityList({
  activity: { eventId, activities, filter, setFilter },
  empty,
  onRefresh,
}: HostActivityListProps) {
  // One time for all headings and rows of a render. Passing it as extraData tells the list that
  // something changed although the rows are the same.
  const now = useMinute();
  const listEnd = useListBottomPadding();
  const display: ActivityDisplay = eventId ? EVENT_ACTIVITY_DISPLAY : HOST_ACTIVITY_DISPLAY;
  // Compared with the title of the row before to decide on a heading: titles A, A, B give headings
  // at 0 and 2. The first row is tested before the comparison, because index -1 has no row to
  // read.
  const titleAt = (at: number) => activityDayTitle(activities.rows[at].created_at, now);
  return (
    <>
      <ChipRow
        label="What people did"
        all="all"
        options={Object.entries(display.filters).map(([key, label]) => ({
          key: key as ActivityFilter,
          label,
          ...(key !== 'all' && display.icons[key as keyof ActivityDisplay['icons']]),
        }))}
        value={filter}
        onChange={setFilter}
        gutter={SPACING.lg}
        style={styles.filters}
      />
      <FlatList
        data={activities.rows}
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
              activity={item}
              typeIcon={display.icons[item.kind]}
              isAtEvent={!!eventId}
              // Show reviews in full: the host can't read them anywhere else.
              showsFullText={filter === 'rating'}
              now={now}
            />
          </>
        )}
        ListHeaderComponent={
          activities.state === 'error' ? (
            <InlineError
              title="Activity could not be loaded"
              onRetry={activities.reload}
              style={styles.error}
            />
          ) : undefined
        }
        ListEmptyComponent={
          activities.state === 'error' ? undefined : <ListStates state={activities.state} empty={empty} />
        }
        onEndReached={activities.more}
        onEndReachedThreshold={0.8}
        refreshControl={
          <PullToRefresh
            refreshing={activities.isRefreshing}
            onRefresh={() => {
              // Both refreshes start at once and neither waits for the other. The pull indicator
              // follows the rows alone, not the work behind onRefresh.
              activities.refresh();
              // Optional, because the activity center has nothing beside the list to refresh.
              onRefresh?.();
            }}
          />
        }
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
