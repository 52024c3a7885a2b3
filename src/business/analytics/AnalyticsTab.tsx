import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { SectionHeader } from '../../ui/SectionHeader';
import { Text } from '../../ui/Text';
import type { HubTabProps } from '../hub/businessHub';
import { InfoCard } from '../hub/InfoCard';
import { InlineStats } from '../hub/InlineStats';
import { clickThroughRate, returnOnInvestment } from '../missions/formatStats';
import { NoMissionStats } from '../missions/NoMissionStats';
import { WeekStats } from '../overview/WeekStats';
import { AttendanceAnalyticsPanel } from './AttendanceAnalyticsPanel';
import { FunnelBar } from './FunnelBar';
import { SuperfansPanel } from './SuperfansPanel';

const MAX_MISSIONS = 5;

/** Attendance and mission stats. */
export default function AnalyticsTab({ hub }: HubTabProps) {
  const colors = useColors();
  const { campaigns } = hub.business;
  const impressionCount = campaigns.reduce((total, { impressions }) => total + impressions, 0);
  const taps = campaigns.reduce((total, { clicks }) => total + clicks, 0);
  const card = [styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }];
  return (
    <View style={styles.page}>
      <AttendanceAnalyticsPanel userId={hub.userId} refreshes={hub.refreshes} />
      <SuperfansPanel userId={hub.userId} refreshes={hub.refreshes} />
      <SectionHeader title="Voru Funnel" />
      <View style={card}>
        <FunnelBar label="Eyes On" value={impressionCount} max={impressionCount} color={colors.primary} />
        <FunnelBar label="Taps" value={taps} max={impressionCount} color="#8b5cf6" />
        <FunnelBar label="Vibes" value={null} max={impressionCount} color="#f59e0b" />
        <FunnelBar label="Locks" value={null} max={impressionCount} color="#10b981" />
      </View>
      {!hub.isTwoPane && <WeekStats hub={hub} />}
      <SectionHeader title="Mission Performance" />
      {campaigns.length ? (
        <View role="list" aria-label="Mission Performance" style={styles.list}>
          {campaigns.slice(0, MAX_MISSIONS).map((mission) => (
            <View key={mission.id} role="listitem" style={[styles.row, { backgroundColor: colors.fill }]}>
              <Text variant="row" numberOfLines={1}>
                {mission.name}
              </Text>
              <InlineStats
                stats={[
                  ['Reach', groupThousands(mission.impressions)],
                  ['CTR', clickThroughRate(mission)],
                  ['ROI', returnOnInvestment(mission.revenue_attributed, mission.budget_spent)],
                ]}
              />
            </View>
          ))}
        </View>
      ) : (
        <NoMissionStats hub={hub} text="Run campaigns to see performance data." />
      )}
      <SectionHeader title="Content Reads" />
      <InfoCard
        icon="bar-chart-2"
        title="Your Drops"
        text="Drop Zuzez and Missions to start tracking reach, Echo rate, Stash rate, and Drop velocity."
      />
      <SectionHeader title="Vibes & Touch Downs" />
      <InfoCard
        icon="users"
        title="Who really came"
        text="Voru-to-Touch Down conversion, Touch Down rates, no-show %, and repeat Voru tracking sync automatically when Ravazu Touch Down at your Zuzez."
      />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: ROW_GAP },
  card: { borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md, gap: ROW_GAP },
  list: { gap: SPACING.sm },
  row: { borderRadius: RADIUS.glass, padding: SPACING.md, gap: SPACING.sm },
});
