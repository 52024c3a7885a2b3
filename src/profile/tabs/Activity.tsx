/*
 * Lists activity entries page by page and marks them as read once unread ones have been loaded.
 * The paged list feeds both the rows on screen and the check for unread entries, which triggers
 * the marking. Each row gets its icon and wording from a shared helper and its age from the
 * current minute.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { timeAgo } from '../../core/time/ago';
import { keyOf } from '../../data/kit/cacheKeys';
import { keptOwn } from '../../data/kit/keptUnder';
import { usePages } from '../../data/kit/usePages';
import { ActivityFeedManager } from '../../data/people/activityFeedManager';
import type { OwnSection } from '../../shell/slots';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { activityText } from './activityText';
import { EmptyCard } from './EmptyCard';
import { LongList } from './LongList';

const FIRST = 40;

/**
 * Taken from what the fetch returns, so the row type follows a change there without an edit here.
 */
type Entry = Awaited<ReturnType<typeof ActivityFeedManager.fetch>>[number];

/** What others did around the person's events, and the people they know. */
export function Activity({ userId, turn }: OwnSection) {
  // The same key names the paged list and its kept copy; built apart, the two could drift from
  // each other.
  const key = keyOf('own_list', userId, 'activity');
  // A page continues after the id of the row handed in. Without such a row the id is undefined and
  // the fetch gets no starting point.
  const list = usePages<Entry>(
    key,
    ({ size, after }) => ActivityFeedManager.fetch(userId, { limit: size, afterId: after?.id }),
    { isCached: true, part: `${turn}`, kept: keptOwn(key) },
  );
  // Unread rows count only in the ready state, so nothing is marked while the list is in another
  // state.
  const hasNews = list.state === 'ready' && list.rows.some(({ read }) => !read);
  // The effect depends on a yes or no, not on the rows: going from 3 unread entries to 5 leaves it
  // true and sends no second call. The call is not awaited, so drawing never waits for it.
  useEffect(() => {
    // Their dots stay until the list is read again.
    if (hasNews) void ActivityFeedManager.markAllRead(userId);
  }, [hasNews, userId]);
  return (
    <LongList
      list={list}
      label="Activity"
      first={FIRST}
      words={['See More', 'See Less']}
      empty={<EmptyCard icon="activity" title="No activity yet" line="Your interactions will appear here" />}
      renderRow={(entry) => <ActivityRow key={entry.id} entry={entry} />}
    />
  );
}

function ActivityRow({ entry }: { entry: Entry }) {
  const roles = useRoles();
  // In milliseconds, the form in which the age helper is given the present moment.
  const now = useMinute().getTime();
  const { icon, text } = activityText(entry);
  return (
    <View style={styles.row}>
      <View style={[styles.icon, { backgroundColor: roles.tint }]}>
        <Icon name={icon} size={18} color="primaryInk" />
      </View>
      <View style={styles.text}>
        <Text variant="cardBody" color="text" numberOfLines={2}>
          {text}
        </Text>
        <Text variant="small">{timeAgo(entry.created_at, now)}</Text>
      </View>
      {!entry.read && (
        <View role="img" aria-label="New" style={[styles.dot, { backgroundColor: roles.primary }]} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 56, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  icon: { width: 40, height: 40, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, minWidth: 0, gap: SPACING.xs / 2 },
  dot: { width: 9, height: 9, borderRadius: 5 },
});
