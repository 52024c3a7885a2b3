/*
 * Renders the summary page of one business: an identity card, then either starter cards or
 * all-time totals, and notices at the end. The branch depends on whether the business has
 * campaigns. Totals are added up again on each render from the campaigns the hub already holds, so
 * this code keeps no state that could go stale. The same hub is handed to the child sections, and
 * its isBeside flag leaves out the quick moves in both branches.
 */
import { StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import type { AdCampaign } from '../../data/business/businessManager';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { Figure } from '../../ui/Figure';
import { SectionHeader } from '../../ui/SectionHeader';
import type { Hub, TabProps } from '../hub/hub';
import { InfoCard } from '../hub/InfoCard';
import { FirstMission, StagesCard } from '../missions/FirstMission';
import { countOrNone, NO_VALUE, rand } from '../missions/figures';
import { Notices } from './Notices';
import { QuickMoves } from './QuickMoves';
import { Week } from './Week';

/**
 * Starting at 0 matters: an empty list gives 0, where reduce without a start value would throw.
 * Conversions of 3, 0 and 4 give 7.
 */
const sumOf = (campaigns: AdCampaign[], read: (campaign: AdCampaign) => number) =>
  campaigns.reduce((total, campaign) => total + read(campaign), 0);

/** How it goes, and what to do next. */
export default function IntelTab({ hub }: TabProps) {
  const { business, isBeside } = hub;
  // Either text may be empty. An empty tagline gets a fallback, and an empty business_type is
  // filtered out, so the card shows no stray dot in front.
  const { campaigns, business_type, tagline } = business;
  // Campaigns count in any state. A business whose missions are all paused still gets its totals,
  // not the starter cards.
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
          <FirstMission hub={hub} />
          <StagesCard hub={hub} />
          {!isBeside && <QuickMoves hub={hub} />}
        </>
      ) : (
        <Figures hub={hub} />
      )}
      <Notices hub={hub} />
    </View>
  );
}

/**
 * Returns a fragment, so its header and rows become direct children of the page and are spaced by
 * the page's gap.
 */
function Figures({ hub }: { hub: Hub }) {
  const roles = useRoles();
  const { campaigns } = hub.business;
  // Each inner array is one row on screen. Its first label becomes the React key, so a row needs
  // at least one figure and labels must stay unique. Entries with NO_VALUE are not computed from
  // the campaigns.
  const rows = [
    [
      {
        label: 'Locks',
        icon: 'check-circle',
        color: '#f59e0b',
        value: countOrNone(sumOf(campaigns, (c) => c.conversions)),
      },
      {
        label: 'Stacks',
        icon: 'dollar-sign',
        color: '#10b981',
        value: rand(sumOf(campaigns, (c) => c.revenue_attributed)),
      },
    ],
    [
      {
        label: 'War Chest',
        icon: 'credit-card',
        color: '#ef4444',
        value: rand(sumOf(campaigns, (c) => c.budget_spent)),
      },
      { label: 'Voucher Claims', icon: 'gift', color: '#06b6d4', value: NO_VALUE },
    ],
    [{ label: 'Redemption Rate', icon: 'percent', color: '#10b981', value: NO_VALUE }],
  ];
  return (
    <>
      <SectionHeader title="Intel Reads" count="All Time" style={styles.first} />
      <View style={styles.row}>
        <Figure
          isLeading
          isPlain
          icon="eye"
          color={roles.primary}
          label="Eyes On"
          value={grouped(sumOf(campaigns, (c) => c.impressions))}
        />
        <Figure
          isLeading
          isPlain
          icon="tag"
          color="#8b5cf6"
          label="Promo Taps"
          value={grouped(sumOf(campaigns, (c) => c.clicks))}
        />
      </View>
      {!hub.isBeside && (
        <>
          <Week hub={hub} />
          <QuickMoves hub={hub} />
        </>
      )}
      {rows.map((figures) => (
        <View key={figures[0].label} style={styles.row}>
          {figures.map((figure) => (
            <Figure key={figure.label} isPlain {...figure} />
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
