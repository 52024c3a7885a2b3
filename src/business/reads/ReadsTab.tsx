/*
 * Builds the reading tab from the `hub` it is given. The attendance and superfan panels get the
 * user id and refresh value, while the funnel and mission list are computed here from
 * `hub.business.campaigns`. The funnel totals cover all campaigns, but the list below shows just
 * the first few. The week is left out while `hub.isBeside` is set, and the closing cards are fixed
 * text.
 */
import { StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { SectionHeader } from '../../ui/SectionHeader';
import { Text } from '../../ui/Text';
import type { TabProps } from '../hub/hub';
import { InfoCard } from '../hub/InfoCard';
import { SmallFigures } from '../hub/SmallFigures';
import { Week } from '../intel/Week';
import { ctr, roi } from '../missions/figures';
import { NoMissions } from '../missions/NoMissions';
import { AttendanceAnalyticsPanel } from './AttendanceAnalyticsPanel';
import { FunnelBar } from './FunnelBar';
import { SuperfansPanel } from './SuperfansPanel';

/**
 * Limits the mission rows, not the totals. With 8 campaigns the funnel adds up all 8 and the list
 * shows the first 5 in the order they arrive; nothing is sorted here.
 */
const SHOWN = 5;

/** Who came, and what came of the missions. */
export default function ReadsTab({ hub }: TabProps) {
  const roles = useRoles();
  const { campaigns } = hub.business;
  // This total is also the `max` of the funnel bars, so they share one scale. Starting from 0
  // makes an empty campaign list give 0 instead of throwing.
  const seen = campaigns.reduce((total, { impressions }) => total + impressions, 0);
  // Campaigns with 1000 and 500 impressions and 30 and 15 clicks give 45 taps, measured against
  // 1500 views.
  const taps = campaigns.reduce((total, { clicks }) => total + clicks, 0);
  // The theme colours come from a hook, so they are joined to the static style during render; the
  // style sheet at the end is created outside the component and cannot read them.
  const card = [styles.card, { backgroundColor: roles.surface, borderColor: roles.edge }];
  return (
    <View style={styles.page}>
      <AttendanceAnalyticsPanel userId={hub.userId} refreshes={hub.refreshes} />
      <SuperfansPanel userId={hub.userId} refreshes={hub.refreshes} />
      <SectionHeader title="Voru Funnel" />
      <View style={card}>
        <FunnelBar label="Eyes On" value={seen} max={seen} color={roles.primary} />
        <FunnelBar label="Taps" value={taps} max={seen} color="#8b5cf6" />
        <FunnelBar label="Vibes" value={null} max={seen} color="#f59e0b" />
        <FunnelBar label="Locks" value={null} max={seen} color="#10b981" />
      </View>
      {!hub.isBeside && <Week hub={hub} />}
      <SectionHeader title="Mission Performance" />
      {campaigns.length ? (
        <View role="list" aria-label="Mission Performance" style={styles.list}>
          {campaigns.slice(0, SHOWN).map((mission) => (
            <View key={mission.id} role="listitem" style={[styles.row, { backgroundColor: roles.fill }]}>
              <Text variant="row" numberOfLines={1}>
                {mission.name}
              </Text>
              <SmallFigures
                figures={[
                  ['Reach', grouped(mission.impressions)],
                  ['CTR', ctr(mission)],
                  ['ROI', roi(mission.revenue_attributed, mission.budget_spent)],
                ]}
              />
            </View>
          ))}
        </View>
      ) : (
        <NoMissions hub={hub} text="Run campaigns to see performance data." />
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
