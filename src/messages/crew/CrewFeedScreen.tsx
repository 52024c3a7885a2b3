import type { ReactElement } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { openEventById } from '../../shell/openEventById';
import { SlotRows } from '../../shell/SlotRows';
import { openEvent, openScreen } from '../../shell/screens';
import { COLUMN_WIDTH, GUTTER, PAGE_BOTTOM_SPACE, ROW_GAP, SPACING, useColors } from '../../theme';
import { Column, useColumnWidth } from '../../ui/Column';
import { EmptyState } from '../../ui/EmptyState';
import { InlineError } from '../../ui/InlineError';
import { FadeInView } from '../../ui/motion/FadeInView';
import { Pill } from '../../ui/Pill';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { Rail } from '../../ui/Rail';
import { SkeletonRows } from '../../ui/Skeleton';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import { CREW_PEOPLE_WIDTH } from '../chats/crewPeopleWidth';
import { ActivityRow } from './ActivityRow';
import { CrewEventCard } from './CrewEventCard';
import { LiveBubble } from './LiveBubble';
import { type CrewFeed, useCrewFeed } from './useCrewFeed';

const openDirectory = () => void openScreen('directory', {});
const openListedEvent = ({ id }: { id: string }) => void openEventById(id);

const TWO_COLUMN_MIN_WIDTH = 600;

/** Largest height of the stories and crews so far. Reserves their space while they load. */
let lastHeaderHeight = 250;

interface Props {
  userId: string;
  /** Two columns: height of the header above the people. Null in the single-column layout. */
  headHeight: number | null;
}

/** Activity of followed users, those who are out now first. Empty sections aren't rendered. */
export default function CrewFeedScreen({ userId, headHeight }: Props) {
  const colors = useColors();
  const feed = useCrewFeed(userId);
  const isSplit = headHeight !== null;
  const pull = <PullToRefresh refreshing={feed.isRefreshing} onRefresh={feed.refresh} />;
  const people = <CrewPeople userId={userId} feed={feed} isSplit={isSplit} />;
  const events = <CrewEvents feed={feed} />;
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
        style={[styles.events, { borderLeftColor: colors.edge }]}
        contentContainerStyle={styles.eventsInside}
      >
        <Column max={COLUMN_WIDTH.browse} style={styles.sections}>
          {events}
        </Column>
      </ScrollView>
    </View>
  );
}

interface CrewFeedPartProps {
  feed: CrewFeed;
}

/** Users who are out now, stories, invitations and crews. */
function CrewPeople({ userId, feed, isSplit }: CrewFeedPartProps & { userId: string; isSplit: boolean }) {
  const colors = useColors();
  const bubbles = feed.liveNow.map((live) => (
    <LiveBubble
      key={live.actor.id}
      live={live}
      isWide={isSplit}
      onPress={() => openListedEvent(live.event)}
    />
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
        <Pill label="Find" icon="users" accessibilityLabel="Find people" onPress={openDirectory} />
      </View>
      {feed.hasFailed && <InlineError title="Your crew's news could not be loaded" onRetry={feed.reload} />}
      {bubbles.length > 0 && (
        <View style={styles.section}>
          <View style={styles.live}>
            <StatusDot />
            <Text variant="over" role="heading" color={colors.ink(colors.success)}>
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
        style={{ minHeight: lastHeaderHeight, gap: SPACING.md }}
        onLayout={({ nativeEvent }) => {
          lastHeaderHeight = Math.max(lastHeaderHeight, nativeEvent.layout.height);
        }}
      >
        <SlotRows host="crewFeed" sectionProps={{ userId }} gap={SPACING.md} />
      </View>
    </>
  );
}

/** Events of followed users, trending events and recent activity. */
function CrewEvents({ feed }: CrewFeedPartProps) {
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
          action={{ label: 'Find people', icon: 'users', onPress: openDirectory }}
          style={styles.quiet}
        />
      )}
      <CrewFeedSection title="Their Zuzez">
        {events.map((event, index) => (
          <FadeInView key={event.id} delay={Math.min(index, 5) * 50}>
            <CrewEventCard event={event} now={feed.now} onPress={() => void openEvent(event)} />
          </FadeInView>
        ))}
      </CrewFeedSection>
      <CrewFeedSection title="Trending">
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
            onPress={() => openListedEvent({ id })}
          />
        ))}
      </CrewFeedSection>
      <CrewFeedSection title="Activity">
        {activity.map((item) => (
          <ActivityRow key={item.id} item={item} now={feed.now} onPress={() => openListedEvent(item.event)} />
        ))}
      </CrewFeedSection>
    </>
  );
}

/** Rows in one or two columns; renders nothing without rows. */
function CrewFeedSection({ title, children }: { title: string; children: ReactElement[] }) {
  const column = useColumnWidth();
  const width = column >= TWO_COLUMN_MIN_WIDTH ? (column - COLUMN_WIDTH.gap) / 2 : undefined;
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
  people: { flexGrow: 0, flexShrink: 0, flexBasis: CREW_PEOPLE_WIDTH },
  events: { flex: 1, borderLeftWidth: 1 },
  eventsInside: {
    paddingHorizontal: COLUMN_WIDTH.gap,
    paddingTop: SPACING.lg,
    paddingBottom: PAGE_BOTTOM_SPACE,
  },
  sections: { gap: SPACING.xl },
  grid: { flexDirection: 'row', flexWrap: 'wrap', columnGap: COLUMN_WIDTH.gap },
  only: { width: '100%', maxWidth: COLUMN_WIDTH.feed, alignSelf: 'center' },
  column: {
    gap: SPACING.md,
    paddingHorizontal: GUTTER,
    paddingTop: ROW_GAP,
    paddingBottom: PAGE_BOTTOM_SPACE,
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  title: { flex: 1, minWidth: 0 },
  heavy: { fontWeight: '900' },
  section: { gap: 10 },
  live: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  quiet: { paddingVertical: SPACING.lg },
});
