/*
 * Loads the user's activity in pages, hands the list to an expandable view and reports unread
 * entries as seen. The unread check reads the same rows that are drawn, and an effect sends the
 * report once it turns true. Rows draw themselves from their entry and the clock, and hold no
 * state of their own here.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { timeAgo } from '../../core/time/ago';
import { queryKey } from '../../data/kit/cacheKeys';
import { persistedOwnList } from '../../data/kit/persistedList';
import { usePages } from '../../data/kit/usePages';
import { ActivityFeedManager } from '../../data/people/activityFeedManager';
import type { ProfileSlotProps } from '../../shell/slots';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { activityText } from './activityText';
import { EmptyListCard } from './EmptyListCard';
import { ExpandableList } from './ExpandableList';

/**
 * Far above the default of the expandable list, so the toggle matters only to people with a long
 * history.
 */
const INITIAL_ROWS = 40;

/**
 * Derived from the element type of the fetched array, which keeps the rows in step with the
 * manager.
 */
type ActivityEntry = Awaited<ReturnType<typeof ActivityFeedManager.fetch>>[number];

/** Activity at the user's events, and of people they know. */
export function OwnActivity({ userId, refreshKey }: ProfileSlotProps) {
  const key = queryKey('own_list', userId, 'activity');
  // The refresh key is passed on as text beside the cache settings, and the persisted copy is
  // built from the very key the list uses. Paging is by row id, not by page number: the row given
  // as after supplies the id, and with none the id is left undefined.
  const list = usePages<ActivityEntry>(
    key,
    ({ size, after }) => ActivityFeedManager.fetch(userId, { limit: size, afterId: after?.id }),
    { isCached: true, refetchKey: `${refreshKey}`, persisted: persistedOwnList(key) },
  );
  // Both conditions matter: rows that are present in any state other than ready do not count as
  // news.
  const hasNews = list.state === 'ready' && list.rows.some(({ read }) => !read);
  // Runs when the flag or the user changes, not for each page. If a second page brings more unread
  // rows while the flag is already true, no further call goes out.
  useEffect(() => {
    // The unread dots stay until the next refetch.
    if (hasNews) void ActivityFeedManager.markAllRead(userId);
  }, [hasNews, userId]);
  return (
    <ExpandableList
      list={list}
      label="Activity"
      first={INITIAL_ROWS}
      toggleLabels={['See More', 'See Less']}
      empty={
        <EmptyListCard icon="activity" title="No activity yet" text="Your interactions will appear here" />
      }
      renderRow={(entry) => <ActivityRow key={entry.id} entry={entry} />}
    />
  );
}

function ActivityRow({ entry }: { entry: ActivityEntry }) {
  const colors = useColors();
  // The age is computed while drawing, from a time in milliseconds, so it moves on only when the
  // row is drawn again.
  const now = useMinute().getTime();
  const { icon, text } = activityText(entry);
  return (
    <View style={styles.row}>
      <View style={[styles.icon, { backgroundColor: colors.tint }]}>
        <Icon name={icon} size={18} color="primaryInk" />
      </View>
      <View style={styles.text}>
        <Text variant="cardBody" color="text" numberOfLines={2}>
          {text}
        </Text>
        <Text variant="small">{timeAgo(entry.created_at, now)}</Text>
      </View>
      {!entry.read && (
        <View role="img" aria-label="New" style={[styles.dot, { backgroundColor: colors.primary }]} />
      )}
    </View>
  );
}

/**
 * The minimum height is a floor and not a fixed size, so two lines of enlarged text can still
 * stretch the row. The text column shrinks first, which leaves the icon and the dot at full size.
 */
const styles = StyleSheet.create({
  row: { minHeight: 56, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  icon: { width: 40, height: 40, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, minWidth: 0, gap: SPACING.xs / 2 },
  dot: { width: 9, height: 9, borderRadius: 5 },
});
