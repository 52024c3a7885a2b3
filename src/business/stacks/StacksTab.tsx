/*
 * Adds up the money figures of the campaigns and partners in `hub.business` and shows them above a
 * budget bar for each campaign. Nothing is loaded or stored here: the sums and shares are worked
 * out anew on each render. The bar's length and colour both come from the same share of the budget
 * spent.
 */
import { StyleSheet, View } from 'react-native';
import { ROW_GAP, SIGNAL, SPACING } from '../../theme';
import { Figure } from '../../ui/Figure';
import { ProgressBar } from '../../ui/ProgressBar';
import { SectionHeader } from '../../ui/SectionHeader';
import { Text } from '../../ui/Text';
import type { TabProps } from '../hub/hub';
import { rand, roi } from '../missions/figures';
import { NoMissions } from '../missions/NoMissions';

/**
 * The limits are strict: a share of exactly 0.9 is still a warning and exactly 0.7 is still a
 * success, while 0.95 is danger.
 */
const colorOf = (share: number) =>
  share > 0.9 ? SIGNAL.danger : share > 0.7 ? SIGNAL.warning : SIGNAL.success;

/**
 * The starting value 0 gives 0 for a business without campaigns or partners; `reduce` without it
 * throws on an empty array.
 */
const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);

/** What came in and went out, and how much of each budget is spent. */
export default function StacksTab({ hub }: TabProps) {
  const { campaigns, partners } = hub.business;
  const earned = sum(campaigns.map(({ revenue_attributed }) => revenue_attributed));
  const spent = sum(campaigns.map(({ budget_spent }) => budget_spent));
  // Partner earnings stay a figure of their own: they enter neither the total nor the ROI, which
  // compare campaign revenue with campaign spending.
  const shared = sum(partners.map(({ revenue_earned }) => revenue_earned));
  return (
    <View style={styles.page}>
      <View style={styles.row}>
        <Figure isPlain icon="trending-up" color="#10b981" label="Total Stacks" value={rand(earned)} />
        <Figure isPlain icon="credit-card" color="#ef4444" label="War Chest Spent" value={rand(spent)} />
      </View>
      <View style={styles.row}>
        <Figure isPlain icon="dollar-sign" color="#f59e0b" label="Net ROI" value={roi(earned, spent)} />
        <Figure isPlain icon="link-2" color="#8b5cf6" label="Connect Stacks" value={rand(shared)} />
      </View>
      <SectionHeader title="War Chest Allocation" />
      {campaigns.length ? (
        <View role="list" aria-label="War Chest Allocation" style={styles.list}>
          {campaigns.map(({ id, name, budget_spent, budget_total }) => {
            // The check avoids dividing by a zero budget, and the cap keeps an overspent bar at
            // full length. Spending 450 of 600 gives 0.75 and the warning colour; 700 of 600 gives
            // 1 and the danger colour, while the caption still shows the uncapped amounts.
            const share = budget_total > 0 ? Math.min(1, budget_spent / budget_total) : 0;
            return (
              <View key={id} role="listitem" style={styles.mission}>
                <View style={styles.row}>
                  <Text variant="row" numberOfLines={1} style={styles.name}>
                    {name}
                  </Text>
                  <Text variant="caption">{`${rand(budget_spent)} / ${rand(budget_total)}`}</Text>
                </View>
                <ProgressBar label={`Spent of ${name}`} value={share} color={colorOf(share)} />
              </View>
            );
          })}
        </View>
      ) : (
        <NoMissions hub={hub} text="No Mission War Chests set yet." />
      )}
    </View>
  );
}

/**
 * In `name`, `flex: 1` with `minWidth: 0` lets a long mission name shrink and be cut, leaving room
 * for the amounts beside it.
 */
const styles = StyleSheet.create({
  page: { gap: SPACING.sm },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  list: { gap: 16, marginTop: SPACING.xs },
  mission: { gap: ROW_GAP / 2 },
  name: { flex: 1, minWidth: 0 },
});
