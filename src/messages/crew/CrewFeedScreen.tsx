import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { hasDoor, openDoor, openEvent } from '../../shell/doors';
import { openEventById } from '../../shell/openEventById';
import { SlotRows } from '../../shell/SlotRows';
import { COLUMN, GUTTER, PAGE_END, ROW_GAP, SPACING, useRoles } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { InlineError } from '../../ui/InlineError';
import { FadeInView } from '../../ui/motion/FadeInView';
import { Pill } from '../../ui/Pill';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { Rail } from '../../ui/Rail';
import { SkeletonRows } from '../../ui/Skeleton';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import { ActivityRow } from './ActivityRow';
import { CrewEventCard } from './CrewEventCard';
import { LiveBubble } from './LiveBubble';
import { useCrewFeed } from './useCrewFeed';

const findPeople = () => void openDoor('directory', {});
const openById = ({ id }: { id: string }) => void openEventById(id);

/** The room of stories and crews, which come later than what stands below them: as much as they took last. */
let above = 250;

/** What the people whom one follows do, who is out now first. What is empty takes no room. */
export default function CrewFeedScreen({ userId }: { userId: string }) {
  const roles = useRoles();
  const feed = useCrewFeed(userId);
  const { liveNow, events, trending, activity } = feed;
  const canFind = hasDoor('directory');
  const isQuiet = !feed.isLoading && !feed.hasFailed && !events.length && !activity.length;
  return (
    <ScrollView
      showsVerticalScrollIndicator={false}
      refreshControl={<PullToRefresh refreshing={feed.isRefreshing} onRefresh={feed.refresh} />}
      contentContainerStyle={styles.column}
    >
      <View style={styles.head}>
        <View style={styles.title}>
          <Text variant="heading" style={styles.heavy}>
            Crew Feed
          </Text>
          <Text variant="caption" numberOfLines={1}>
            See what your crew's on
          </Text>
        </View>
        {canFind && (
          <Pill
            label="Find"
            icon="users"
            selected
            soft
            accessibilityLabel="Find people"
            onPress={findPeople}
          />
        )}
      </View>
      {feed.hasFailed && <InlineError title="Your crew's news could not be loaded" onRetry={feed.reload} />}
      {liveNow.length > 0 && (
        <View style={styles.section}>
          <View style={styles.live}>
            <StatusDot />
            <Text variant="over" role="heading" color={roles.ink(roles.success)}>
              Live now
            </Text>
          </View>
          <Rail label="Live now" bleed={GUTTER}>
            {liveNow.map((live) => (
              <LiveBubble key={live.actor.id} live={live} onPress={() => openById(live.event)} />
            ))}
          </Rail>
        </View>
      )}
      <View
        style={{ minHeight: above, gap: SPACING.md }}
        onLayout={({ nativeEvent }) => {
          above = Math.max(above, nativeEvent.layout.height);
        }}
      >
        <SlotRows host="crewFeed" given={{ userId }} gap={SPACING.md} />
      </View>
      {feed.isLoading && (
        <View role="status" aria-busy aria-label="Loading">
          <SkeletonRows count={5} avatar={40} />
        </View>
      )}
      {isQuiet && (
        <EmptyState
          icon={feed.followsNobody ? 'users' : 'activity'}
          title={feed.followsNobody ? 'Find your people' : 'Quiet for now'}
          message={
            feed.followsNobody
              ? 'Follow some Ravazu to see their upcoming Zuzez'
              : 'No recent activity from your crew'
          }
          action={canFind ? { label: 'Find people', icon: 'users', onPress: findPeople } : undefined}
          style={styles.quiet}
        />
      )}
      {events.length > 0 && (
        <Section title="Their Zuzez">
          {events.map((event, at) => (
            <FadeInView key={event.id} delay={Math.min(at, 5) * 50}>
              <CrewEventCard event={event} now={feed.now} onPress={() => void openEvent(event)} />
            </FadeInView>
          ))}
        </Section>
      )}
      {trending.length > 0 && (
        <Section title="Trending">
          {trending.map(({ event_id: id, image, rsvp_count, ...row }) => (
            <CrewEventCard
              key={id}
              event={{
                going: rsvp_count,
                ...row,
                id,
                media: image ? [{ url: image, type: 'image' }] : row.media,
              }}
              now={feed.now}
              onPress={() => openById({ id })}
            />
          ))}
        </Section>
      )}
      {activity.length > 0 && (
        <Section title="Activity">
          <View>
            {activity.map((item) => (
              <ActivityRow key={item.id} item={item} now={feed.now} onPress={() => openById(item.event)} />
            ))}
          </View>
        </Section>
      )}
    </ScrollView>
  );
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.section}>
      <Text variant="over" role="heading">
        {title}
      </Text>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  column: {
    width: '100%',
    maxWidth: COLUMN.feed,
    alignSelf: 'center',
    gap: SPACING.md,
    paddingHorizontal: GUTTER,
    paddingTop: ROW_GAP,
    paddingBottom: PAGE_END,
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  title: { flex: 1, minWidth: 0 },
  heavy: { fontWeight: '900' },
  section: { gap: 10 },
  live: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  quiet: { paddingVertical: SPACING.lg },
});
