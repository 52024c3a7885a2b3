import type { ReactElement } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { openDoor, openEvent } from '../../shell/doors';
import { openEventById } from '../../shell/openEventById';
import { SlotRows } from '../../shell/SlotRows';
import { COLUMN, GUTTER, PAGE_END, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Column, useColumn } from '../../ui/Column';
import { EmptyState } from '../../ui/EmptyState';
import { InlineError } from '../../ui/InlineError';
import { FadeInView } from '../../ui/motion/FadeInView';
import { Pill } from '../../ui/Pill';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { Rail } from '../../ui/Rail';
import { SkeletonRows } from '../../ui/Skeleton';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import { CREW_PEOPLE } from '../chats/crewWidth';
import { ActivityRow } from './ActivityRow';
import { CrewEventCard } from './CrewEventCard';
import { LiveBubble } from './LiveBubble';
import { type CrewFeed, useCrewFeed } from './useCrewFeed';

const findPeople = () => void openDoor('directory', {});
const openById = ({ id }: { id: string }) => void openEventById(id);

const TWO_COLUMNS_FROM = 600;

/** The room of stories and crews, which come later than what stands below them: as much as they took last. */
let above = 250;

interface Props {
  userId: string;
  /** In wide windows, the height of the header above the people; null where everything is one column. */
  headHeight: number | null;
}

/** What the people whom one follows do, who is out now first. What is empty takes no room. */
export default function CrewFeedScreen({ userId, headHeight }: Props) {
  const roles = useRoles();
  const feed = useCrewFeed(userId);
  const isSplit = headHeight !== null;
  const pull = <PullToRefresh refreshing={feed.isRefreshing} onRefresh={feed.refresh} />;
  const people = <People userId={userId} feed={feed} isSplit={isSplit} />;
  const events = <Events feed={feed} />;
  if (!isSplit) {
    return (
      <ScrollView
        showsVerticalScrollIndicator={false}
        refreshControl={pull}
        contentContainerStyle={[styles.column, styles.only]}
      >
        {people}
        {events}
      </ScrollView>
    );
  }
  return (
    <View style={styles.panes}>
      <View style={[styles.people, { paddingTop: headHeight }]}>
        <ScrollView
          showsVerticalScrollIndicator={false}
          refreshControl={pull}
          contentContainerStyle={styles.column}
        >
          {people}
        </ScrollView>
      </View>
      <ScrollView
        style={[styles.events, { borderLeftColor: roles.edge }]}
        contentContainerStyle={styles.eventsInside}
      >
        <Column max={COLUMN.browse} style={styles.sections}>
          {events}
        </Column>
      </ScrollView>
    </View>
  );
}

interface PartProps {
  feed: CrewFeed;
}

/** Who is out, stories, invitations and crews. */
function People({ userId, feed, isSplit }: PartProps & { userId: string; isSplit: boolean }) {
  const roles = useRoles();
  const bubbles = feed.liveNow.map((live) => (
    <LiveBubble key={live.actor.id} live={live} isWide={isSplit} onPress={() => openById(live.event)} />
  ));
  return (
    <>
      <View style={styles.head}>
        <View style={styles.title}>
          <Text variant="heading" style={styles.heavy}>
            Crew Feed
          </Text>
          <Text variant="caption" numberOfLines={1}>
            See what your crew's on
          </Text>
        </View>
        <Pill label="Find" icon="users" accessibilityLabel="Find people" onPress={findPeople} />
      </View>
      {feed.hasFailed && <InlineError title="Your crew's news could not be loaded" onRetry={feed.reload} />}
      {bubbles.length > 0 && (
        <View style={styles.section}>
          <View style={styles.live}>
            <StatusDot />
            <Text variant="over" role="heading" color={roles.ink(roles.success)}>
              Live now
            </Text>
          </View>
          {isSplit ? (
            <View style={styles.section}>{bubbles}</View>
          ) : (
            <Rail label="Live now" bleed={GUTTER}>
              {bubbles}
            </Rail>
          )}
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
    </>
  );
}

/** The crew's events, what trends, and what the people did. */
function Events({ feed }: PartProps) {
  const { events, trending, activity } = feed;
  const isQuiet = !feed.isLoading && !feed.hasFailed && !events.length && !activity.length;
  return (
    <>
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
          action={{ label: 'Find people', icon: 'users', onPress: findPeople }}
          style={styles.quiet}
        />
      )}
      <Section title="Their Zuzez">
        {events.map((event, index) => (
          <FadeInView key={event.id} delay={Math.min(index, 5) * 50}>
            <CrewEventCard event={event} now={feed.now} onPress={() => void openEvent(event)} />
          </FadeInView>
        ))}
      </Section>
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
      <Section title="Activity">
        {activity.map((item) => (
          <ActivityRow key={item.id} item={item} now={feed.now} onPress={() => openById(item.event)} />
        ))}
      </Section>
    </>
  );
}

/** Rows in one column, or in two where there is room; nothing without rows. */
function Section({ title, children }: { title: string; children: ReactElement[] }) {
  const column = useColumn();
  const width = column >= TWO_COLUMNS_FROM ? (column - COLUMN.gap) / 2 : undefined;
  if (!children.length) return null;
  return (
    <View>
      <Text variant="over" role="heading">
        {title}
      </Text>
      <View style={width ? styles.grid : undefined}>
        {children.map((row) => (
          <View key={row.key} style={{ width }}>
            {row}
          </View>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  panes: { flex: 1, flexDirection: 'row' },
  people: { flexGrow: 0, flexShrink: 0, flexBasis: CREW_PEOPLE },
  events: { flex: 1, borderLeftWidth: 1 },
  eventsInside: { paddingHorizontal: COLUMN.gap, paddingTop: SPACING.lg, paddingBottom: PAGE_END },
  sections: { gap: SPACING.xl },
  grid: { flexDirection: 'row', flexWrap: 'wrap', columnGap: COLUMN.gap },
  only: { width: '100%', maxWidth: COLUMN.feed, alignSelf: 'center' },
  column: {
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
