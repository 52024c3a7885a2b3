/*
 * Shows the business card, then one of two bodies chosen by whether the business has a campaign:
 * prompts for a first mission, or totals over the campaigns. Notifications close both. The totals
 * are added up on each render from the campaigns in the hub, so no second copy has to be kept in
 * step. With two panes, this tab leaves out the quick actions in both bodies and the week chart in
 * the second.
 */
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import type { AdCampaign } from '../../data/business/businessManager';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { SectionHeader } from '../../ui/SectionHeader';
import { StatTile } from '../../ui/StatTile';
import type { BusinessHub, HubTabProps } from '../hub/businessHub';
import { InfoCard } from '../hub/InfoCard';
import { FirstMissionPrompt, StagePlaybookCard } from '../missions/FirstMissionPrompt';
import { formatCountOrDash, formatRand, NO_VALUE } from '../missions/formatStats';
import { BusinessNotifications } from './BusinessNotifications';
import { QuickActions } from './QuickActions';
import { WeekStats } from './WeekStats';

/**
 * Starts from 0, so an empty list gives 0 and not an error. Two campaigns with 120 and 80
 * impressions give 200. The read function picks the field, which lets one helper serve counts and
 * money alike.
 */
const sumBy = (campaigns: AdCampaign[], read: (campaign: AdCampaign) => number) =>
  campaigns.reduce((total, campaign) => total + read(campaign), 0);

/** Overview tab: current stats and next steps. */
export default function OverviewTab({ hub }: HubTabProps) {
  const { business, isTwoPane } = hub;
  const { campaigns, business_type, tagline } = business;
  // Looks at the number of campaigns, not at their state: a single one, even with no impressions,
  // switches to the stats.
  const isNew = campaigns.length === 0;
  return (
    <View style={styles.page}>
      <InfoCard
        icon="briefcase"
        color="#f97316"
        title={business.business_name}
        text={[business_type, tagline || 'No tagline yet'].filter(Boolean).join(' · ')}
      />
      {isNew ? (
        <>
          <FirstMissionPrompt hub={hub} />
          <StagePlaybookCard hub={hub} />
          {!isTwoPane && <QuickActions hub={hub} />}
        </>
      ) : (
        <OverviewStats hub={hub} />
      )}
      <BusinessNotifications hub={hub} />
    </View>
  );
}

function OverviewStats({ hub }: { hub: BusinessHub }) {
  const colors = useColors();
  const { campaigns } = hub.business;
  // Each inner array is one line of tiles and must not be empty, as its first label is the React
  // key of the line. Labels must also differ within a line, where they key the tiles.
  const rows = [
    [
      {
        label: 'Locks',
        icon: 'check-circle',
        color: '#f59e0b',
        value: formatCountOrDash(sumBy(campaigns, (c) => c.conversions)),
      },
      {
        label: 'Stacks',
        icon: 'dollar-sign',
        color: '#10b981',
        value: formatRand(sumBy(campaigns, (c) => c.revenue_attributed)),
      },
    ],
    [
      {
        label: 'War Chest',
        icon: 'credit-card',
        color: '#ef4444',
        value: formatRand(sumBy(campaigns, (c) => c.budget_spent)),
      },
      { label: 'Voucher Claims', icon: 'gift', color: '#06b6d4', value: NO_VALUE },
    ],
    [{ label: 'Redemption Rate', icon: 'percent', color: '#10b981', value: NO_VALUE }],
  ];
  // The two leading tiles stay outside rows so that, on a narrow layout, the week chart and quick
  // actions can come between them and the rest.
  return (
    <>
      <SectionHeader title="Intel Reads" count="All Time" style={styles.first} />
      <View style={styles.row}>
        <StatTile
          isLeading
          isPlain
          icon="eye"
          color={colors.primary}
          label="Eyes On"
          value={groupThousands(sumBy(campaigns, (c) => c.impressions))}
        />
        <StatTile
          isLeading
          isPlain
          icon="tag"
          color="#8b5cf6"
          label="Promo Taps"
          value={groupThousands(sumBy(campaigns, (c) => c.clicks))}
        />
      </View>
      {!hub.isTwoPane && (
        <>
          <WeekStats hub={hub} />
          <QuickActions hub={hub} />
        </>
      )}
      {rows.map((rowStats) => (
        <View key={rowStats[0].label} style={styles.row}>
          {rowStats.map((stat) => (
            <StatTile key={stat.label} isPlain {...stat} />
          ))}
        </View>
      ))}
    </>
  );
}

const styles = StyleSheet.create({
  page: { gap: ROW_GAP },
  first: { marginTop: 0 },
  row: { flexDirection: 'row', gap: SPACING.sm },
});
