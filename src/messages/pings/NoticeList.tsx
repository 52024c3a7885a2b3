import { useState } from 'react';
import { FlatList, RefreshControl, StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { Notice } from '../../data/notifications/notificationManager';
import { openProfile } from '../../shell/doors';
import { COLUMN, GUTTER, PAGE_END, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { InlineError } from '../../ui/InlineError';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { SegmentedControl } from '../../ui/SegmentedControl';
import { SkeletonRows } from '../../ui/Skeleton';
import { NotificationRow } from './NotificationRow';
import { isInSegment, leadOf, SEGMENTS, type Segment } from './notice';
import { useNotices } from './useNotices';

interface Props {
  userId: string;
  isInFront: boolean;
  onOpenEvent: (eventId: string) => void;
}

export function NoticeList({ userId, isInFront, onOpenEvent }: Props) {
  const roles = useRoles();
  const now = useMinute();
  const { list, state, isRefreshing, reload, refresh, markRead, markAllRead } = useNotices(userId, isInFront);
  const [segment, setSegment] = useState<Segment>('Today');

  const all = list ?? [];
  const shown = all.filter(({ created_at }) => isInSegment(created_at, segment, now));
  const open = (notice: Notice) => {
    void markRead(notice);
    const lead = leadOf(notice);
    if (lead?.to === 'event') onOpenEvent(lead.id);
    else if (lead) openProfile(lead.id, { id: lead.id, ...notice.actor });
  };
  const empty =
    state === 'ready' || all.length > 0 ? (
      <EmptyState
        icon="bell-off"
        title="All quiet in the kingdom"
        message="No notifications for this period yet."
      />
    ) : state === 'error' ? (
      <ErrorState
        title="Your Pings could not be loaded"
        message="Check your connection and try again."
        onRetry={reload}
      />
    ) : (
      <View role="status" aria-busy aria-label="Loading" style={styles.loading}>
        <SkeletonRows count={6} avatar={46} />
      </View>
    );

  return (
    <FlatList
      data={shown}
      extraData={now}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <NotificationRow notice={item} now={now} onPress={open} />}
      ListHeaderComponent={
        <View style={styles.head}>
          <ScreenHeader
            title="PINGS"
            actions={
              <Button
                kind="ghost"
                label="Mark all read"
                disabled={all.every(({ read }) => read)}
                onPress={markAllRead}
                style={styles.mark}
              />
            }
          />
          <SegmentedControl
            label="Pings"
            items={SEGMENTS.map((key) => ({ key, label: key }))}
            value={segment}
            onChange={setSegment}
            style={styles.inset}
          />
          {state === 'error' && all.length > 0 && (
            <InlineError title="Could not check for new Pings" onRetry={reload} style={styles.inset} />
          )}
        </View>
      }
      ListEmptyComponent={empty}
      refreshControl={
        <RefreshControl
          refreshing={isRefreshing}
          onRefresh={refresh}
          tintColor={roles.primary}
          colors={[roles.primary]}
          progressBackgroundColor={roles.surface}
        />
      }
      showsVerticalScrollIndicator={false}
      contentContainerStyle={styles.column}
    />
  );
}

const styles = StyleSheet.create({
  column: { width: '100%', maxWidth: COLUMN.feed, alignSelf: 'center', paddingBottom: PAGE_END },
  head: { paddingTop: SPACING.sm, paddingBottom: SPACING.sm, gap: SPACING.sm },
  inset: { marginHorizontal: GUTTER },
  // Its words end at the page's edge.
  mark: { marginRight: -SPACING.xs },
  loading: { padding: GUTTER },
});
