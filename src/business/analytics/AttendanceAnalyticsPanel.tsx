import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { type AttendanceSummary, getOwnerAttendance } from '../../data/business/attendance';
import { useRead } from '../../data/kit/useRead';
import { RADIUS, SPACING, useColors } from '../../theme';
import { ListRow } from '../../ui/ListRow';
import { ListStates } from '../../ui/ListStates';
import { SkeletonRows } from '../../ui/Skeleton';
import { StatRow } from '../../ui/StatRow';
import { Text } from '../../ui/Text';
import { PanelHeader } from './PanelHeader';

function attendanceStatsOf(summary: AttendanceSummary, primary: string) {
  const { totalAttendees, totalCheckins, showUpRate, repeatVisitors, repeatRate, busiestDay } = summary;
  return [
    { label: 'Showed up', value: groupThousands(totalAttendees), icon: 'users', color: primary },
    { label: 'Visits', value: groupThousands(totalCheckins), icon: 'map-pin', color: '#10b981' },
    showUpRate !== null && {
      label: 'RSVP → showed',
      value: `${showUpRate}%`,
      icon: 'trending-up',
      color: '#f59e0b',
    },
    { label: 'Regulars', value: groupThousands(repeatVisitors), icon: 'repeat', color: '#ec4899' },
    repeatRate > 0 && { label: 'Repeat rate', value: `${repeatRate}%`, icon: 'rotate-cw', color: '#06b6d4' },
    !!busiestDay && { label: 'Busiest night', value: busiestDay, icon: 'calendar', color: '#8b5cf6' },
  ].filter((stat) => stat !== false);
}

/**
 * Attendance at the owner's events. The totals contain no names, so they include users in ghost or incognito
 * mode.
 */
export function AttendanceAnalyticsPanel({ userId, refreshes }: { userId: string; refreshes: number }) {
  const colors = useColors();
  const { state, value, reload } = useRead(userId, getOwnerAttendance, String(refreshes));
  const stats = value?.totalCheckins ? attendanceStatsOf(value, colors.primary) : [];
  return (
    <View style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]}>
      <PanelHeader
        icon="check-circle"
        color={colors.success}
        badge="Verified Attendance"
        title="Proof of Who Came"
        text="Real people who Touched Down at your Zuzez — the proof no impression can give."
      />
      <ListStates
        state={state}
        label="Attendance"
        onRetry={reload}
        skeleton={<SkeletonRows />}
        empty="No Touch Downs yet. Once people check in at your Zuzez, your verified attendance shows here."
      >
        {stats.length > 0 && (
          <View style={styles.figures}>
            {[stats.slice(0, 3), stats.slice(3)].map((stats) => (
              <StatRow key={stats[0].label} stats={stats} />
            ))}
          </View>
        )}
        {stats.length > 0 && value && (
          <View>
            <Text variant="over">By Yolv</Text>
            <View role="list" aria-label="By Yolv">
              {value.perEvent.map(({ id, title, attendees, going }, index) => (
                <ListRow
                  key={id}
                  title={title || 'Yolv'}
                  caption={`${groupThousands(attendees)} came${going > 0 ? ` · ${groupThousands(going)} said going` : ''}`}
                  hasDivider={index > 0}
                />
              ))}
            </View>
          </View>
        )}
      </ListStates>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: SPACING.md, borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md },
  figures: { gap: SPACING.sm },
});
