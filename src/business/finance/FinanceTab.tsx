/*
 * Adds up the money figures of the business and shows how much of each mission's budget is used.
 * The totals are computed on every render from the campaigns and partners in `hub.business`, so
 * they follow each refetch or local change. The budget list below uses the same campaigns, with a
 * bar per mission whose colour depends on the share spent.
 */
import { StyleSheet, View } from 'react-native';
import { ROW_GAP, SIGNAL_COLORS, SPACING } from '../../theme';
import { ProgressBar } from '../../ui/ProgressBar';
import { SectionHeader } from '../../ui/SectionHeader';
import { StatTile } from '../../ui/StatTile';
import { Text } from '../../ui/Text';
import type { HubTabProps } from '../hub/businessHub';
import { formatRand, returnOnInvestment } from '../missions/formatStats';
import { NoMissionStats } from '../missions/NoMissionStats';

/**
 * Both limits are exclusive: 0.95 gives danger, exactly 0.9 still gives warning, and exactly 0.7
 * still gives success.
 */
const budgetColorOf = (share: number) =>
  share > 0.9 ? SIGNAL_COLORS.danger : share > 0.7 ? SIGNAL_COLORS.warning : SIGNAL_COLORS.success;

/**
 * The starting value 0 makes an empty list add up to 0; `reduce` without it would throw.
 */
const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);

/** Income, expenses and spent budgets. */
export default function FinanceTab({ hub }: HubTabProps) {
  const { campaigns, partners } = hub.business;
  const earned = sum(campaigns.map(({ revenue_attributed }) => revenue_attributed));
  const totalSpent = sum(campaigns.map(({ budget_spent }) => budget_spent));
  // Partner revenue is kept apart from `earned`, so it counts neither in the "Total Stacks" tile
  // nor in the return on investment.
  const sharedRevenue = sum(partners.map(({ revenue_earned }) => revenue_earned));
  return (
    <View style={styles.page}>
      <View style={styles.row}>
        <StatTile
          isPlain
          icon="trending-up"
          color="#10b981"
          label="Total Stacks"
          value={formatRand(earned)}
        />
        <StatTile
          isPlain
          icon="credit-card"
          color="#ef4444"
          label="War Chest Spent"
          value={formatRand(totalSpent)}
        />
      </View>
      <View style={styles.row}>
        <StatTile
          isPlain
          icon="dollar-sign"
          color="#f59e0b"
          label="Net ROI"
          value={returnOnInvestment(earned, totalSpent)}
        />
        <StatTile
          isPlain
          icon="link-2"
          color="#8b5cf6"
          label="Connect Stacks"
          value={formatRand(sharedRevenue)}
        />
      </View>
      <SectionHeader title="War Chest Allocation" />
      {campaigns.length ? (
        <View role="list" aria-label="War Chest Allocation" style={styles.list}>
          {campaigns.map(({ id, name, budget_spent, budget_total }) => {
            // A budget of 0 gives a share of 0 instead of a division by zero. Overspending is
            // capped: 1200 spent of 1000 is 1.2, which becomes 1, a full bar in the danger colour.
            // The text beside the name still shows the real amounts.
            const share = budget_total > 0 ? Math.min(1, budget_spent / budget_total) : 0;
            return (
              <View key={id} role="listitem" style={styles.mission}>
                <View style={styles.row}>
                  <Text variant="row" numberOfLines={1} style={styles.name}>
                    {name}
                  </Text>
                  <Text variant="caption">{`${formatRand(budget_spent)} / ${formatRand(budget_total)}`}</Text>
                </View>
                <ProgressBar label={`Spent of ${name}`} value={share} color={budgetColorOf(share)} />
              </View>
            );
          })}
        </View>
      ) : (
        <NoMissionStats hub={hub} text="No Mission War Chests set yet." />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: SPACING.sm },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  list: { gap: 16, marginTop: SPACING.xs },
  mission: { gap: ROW_GAP / 2 },
  name: { flex: 1, minWidth: 0 },
});
