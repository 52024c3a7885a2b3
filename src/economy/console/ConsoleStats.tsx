/*
 * Draws the results of the local simulations: a warning that the figures are generated, two cards
 * with numbers, and a bar for the weight of each action. Figures and weights come from the shared
 * console state, so the view redraws when something is written there. The re-balance button only
 * calls the callback it was given; the new weights come back through the same state.
 */
import { StyleSheet, View } from 'react-native';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import { useConsoleState } from './consoleState';

/** Results of the simulations and the weight of each action. */
export function ConsoleStats({ onRebalance }: { onRebalance: () => void }) {
  const colors = useColors();
  const { stats, weights } = useConsoleState();
  const multipliers = Object.entries(weights);
  // Bars are relative to the largest weight, which fills its own: weights 1, 2 and 4 give 0.25,
  // 0.5 and 1. Without weights this is -Infinity, but then there is no row that divides by it.
  const highest = Math.max(...multipliers.map(([, value]) => value));
  const card = [styles.card, { backgroundColor: colors.surface }];
  return (
    <>
      <View role="note" style={[styles.card, { backgroundColor: colors.soft(colors.warning) }]}>
        <Text variant="small" color={colors.softInk(colors.warning)}>
          ⚠️ SIMULATED — these figures are generated locally for modelling, not live data. Don’t base real
          decisions on them yet.
        </Text>
      </View>
      <View style={styles.pair}>
        <View style={[card, styles.half]}>
          <Text variant="over">VIBE VELOCITY</Text>
          <Text variant="title" role="none" color="primaryInk">
            {stats.vps}
          </Text>
          <Text variant="small">events/hr</Text>
        </View>
        <View style={[card, styles.half]}>
          <Text variant="over">LIQUIDITY</Text>
          <Text variant="title" role="none" color={colors.ink(colors.success)}>{`${stats.liquidity}%`}</Text>
          <Text variant="small">vibe-equity</Text>
        </View>
      </View>
      <View style={[card, styles.rows]}>
        <Text variant="over">VIBE CENTRAL BANK (O-OS GOVERNOR)</Text>
        {multipliers.map(([key, value]) => (
          <View key={key} style={styles.row}>
            <Text variant="label" style={styles.name}>
              {key.replace('_', ' ')}
            </Text>
            <ProgressBar label={key.replace('_', ' ')} value={value / highest} style={styles.bar} />
            <Text variant="label" color="primaryInk" style={styles.value}>{`x${value.toFixed(1)}`}</Text>
          </View>
        ))}
        <Button kind="secondary" label="RE-BALANCE ECONOMY" onPress={onRebalance} />
      </View>
    </>
  );
}

/**
 * The fixed widths of bar and value, with digits of equal width, keep the columns aligned from row
 * to row. The name takes what is left, and minWidth 0 lets a long one shrink.
 */
const styles = StyleSheet.create({
  card: { borderRadius: RADIUS.input, padding: SPACING.md },
  pair: { flexDirection: 'row', gap: SPACING.sm },
  half: { flex: 1, gap: 2 },
  rows: { gap: ROW_GAP },
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  name: { flex: 1, minWidth: 0 },
  bar: { width: 92, alignSelf: 'center' },
  value: { width: 44, textAlign: 'right', fontVariant: ['tabular-nums'] },
});
