import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { GeoUtils, type LatLon } from '../../core/geo';
import { useToday } from '../../core/hooks/useMinute';
import { openEventById } from '../../shell/openEventById';
import { openSignIn, type ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { GOLD, GUTTER, PAGE_BOTTOM_SPACE, SPACING, useColors } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { InlineError } from '../../ui/InlineError';
import { Sheet } from '../../ui/overlay/Sheet';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { SafeSection } from '../../ui/SafeSection';
import { SkeletonRows } from '../../ui/Skeleton';
import { StatRow } from '../../ui/StatRow';
import { Tabs } from '../../ui/Tabs';
import { Text } from '../../ui/Text';
import { CrossingRow } from './CrossingRow';
import { FootprintCanvas } from './FootprintCanvas';
import { pathStatsOf, stopsOfComingWeek } from './footprint';
import { GlowDot } from './GlowDot';
import { IntersectionSheet } from './IntersectionSheet';
import { PlannedStopRow } from './PlannedStopRow';
import { type PathMapData, usePathMap } from './usePathMap';
import { WeekendPlannerCard } from './WeekendPlannerCard';

const TABS = [
  { key: 'paths', label: 'My Paths' },
  { key: 'crossings', label: 'Crossings' },
] as const;

const MEETING_SPOT_RADIUS_KM = 5;
const isNearby = (a: LatLon, b: LatLon) =>
  GeoUtils.getDistance(a.lat, a.lon, b.lat, b.lon) <= MEETING_SPOT_RADIUS_KM;

/** The user's planned events, suggestions for the weekend, and people whose plans cross theirs. */
export default function PathMapScreen({ onClose }: ScreenProps<'pathMap'>) {
  const userId = useAuth().user?.id;
  return (
    <Sheet
      kind="full"
      title="Path Map"
      caption="Forward planning — who is going where"
      scroll={false}
      padded={false}
      onClose={onClose}
    >
      {userId ? (
        <PlannedPath key={userId} userId={userId} />
      ) : (
        <EmptyState
          icon="map"
          title="Sign in to see your paths"
          action={{ label: 'Sign in', onPress: () => openSignIn() }}
        />
      )}
    </Sheet>
  );
}

function PlannedPath({ userId }: { userId: string }) {
  const colors = useColors();
  const map = usePathMap(userId);
  const [tab, setTab] = useState<(typeof TABS)[number]['key']>('paths');
  const today = useToday();
  const displayedStops = stopsOfComingWeek(map.stops, today);
  const [meetingSpot, setMeetingSpot] = useState<LatLon | null>(null);
  const stats = pathStatsOf(map.stops, today);
  const statText = (value: number) => (map.isRead ? value : '–');
  return (
    <ScrollView
      contentContainerStyle={styles.page}
      refreshControl={<PullToRefresh refreshing={map.isRefreshing} onRefresh={map.refresh} />}
    >
      {map.state === 'error' && (
        <InlineError title="Could not load planned path data." onRetry={map.reload} />
      )}
      <FootprintCanvas
        checkins={displayedStops}
        isRead={map.isRead}
        label={displayedStops.length < map.stops.length ? 'The coming week' : undefined}
        onIntersectionPress={setMeetingSpot}
      />
      <SafeSection label="Planner" primary={colors.primary}>
        <WeekendPlannerCard onEventPress={({ id }) => void openEventById(id)} />
      </SafeSection>
      <PathMapLegend />
      <StatRow
        labelLines={2}
        stats={[
          { icon: 'git-commit', label: 'Planned Journeys', value: statText(stats.totalPaths) },
          { icon: 'map-pin', label: 'Cities (Planned)', value: statText(stats.citiesVisited) },
          { icon: 'calendar', label: 'Events (Planned)', value: statText(stats.eventsAttended) },
          { icon: 'git-merge', label: 'Planned Crossings', value: statText(stats.intersections) },
        ]}
      />
      <Tabs label="Path Map" items={TABS} value={tab} onChange={setTab} />
      <PathMapList map={map} tab={tab} />
      {meetingSpot && (
        <IntersectionSheet
          userId={userId}
          crossings={map.crossings.filter(({ spots }) => spots.some((spot) => isNearby(spot, meetingSpot)))}
          onClose={() => setMeetingSpot(null)}
        />
      )}
    </ScrollView>
  );
}

function PathMapList({ map, tab }: { map: PathMapData; tab: (typeof TABS)[number]['key'] }) {
  if (!map.isRead) return map.state === 'loading' ? <SkeletonRows count={3} avatar={40} /> : null;
  if (tab === 'paths') {
    return map.stops.length ? (
      <View>
        {map.stops.map((stop) => (
          <PlannedStopRow key={stop.id} stop={stop} />
        ))}
      </View>
    ) : (
      <EmptyState
        icon="map"
        title="No paths recorded yet"
        message="Check in to events to start your journey"
      />
    );
  }
  return map.crossings.length ? (
    <View>
      {map.crossings.map((person) => (
        <CrossingRow
          key={person.id}
          person={person}
          isStarred={map.isStarred(person.id)}
          onStar={() => map.star(person.id)}
        />
      ))}
    </View>
  ) : (
    <EmptyState
      icon="git-merge"
      title="No crossings found"
      message="Attend more events to cross paths with people"
    />
  );
}

function PathMapLegend() {
  const colors = useColors();
  return (
    <View style={styles.legend}>
      <View style={styles.entry}>
        <GlowDot color={colors.primary} size={7} />
        <Text variant="small">Planned Stop</Text>
      </View>
      <View style={styles.entry}>
        {[0, 1, 2].map((at) => (
          <View key={at} style={[styles.dash, { backgroundColor: colors.primary }]} />
        ))}
        <Text variant="small">Optimal Route</Text>
      </View>
      <View style={styles.entry}>
        <GlowDot gold color={GOLD} size={10} />
        <Text variant="small">Meeting Spot</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: GUTTER, paddingHorizontal: GUTTER, paddingTop: SPACING.sm, paddingBottom: PAGE_BOTTOM_SPACE },
  legend: { flexDirection: 'row', flexWrap: 'wrap', gap: GUTTER },
  entry: { minHeight: 20, flexDirection: 'row', alignItems: 'center', gap: 6 },
  dash: { width: 6, height: 2, marginRight: -1 },
});
