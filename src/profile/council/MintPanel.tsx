import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { useRead } from '../../data/kit/useRead';
import { RetentionManager } from '../../data/progress/retentionManager';
import { GOLD, ROW_GAP, useColors } from '../../theme';
import { ListStates } from '../../ui/ListStates';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { GoldPanel } from './GoldPanel';
import { type MintStatus, mintStatusOf } from './mintStatus';

/** Total supply and the next halving. */
export function MintPanel() {
  const { state, value, reload } = useRead('mint', async () => {
    // The viewer is always counted, so 0 users means that the request failed.
    const { users } = await RetentionManager.getGlobalStats();
    return users ? mintStatusOf(users) : undefined;
  });
  return (
    <GoldPanel title="Sovereign Mint Status">
      <ListStates
        state={state}
        label="Mint status"
        onRetry={reload}
        empty=""
        skeleton={<SkeletonRows avatar={0} count={2} />}
      >
        {value && <MintStats {...value} />}
      </ListStates>
    </GoldPanel>
  );
}

function MintStats({ totalSupply, phase, nextHalving, burnRate }: MintStatus) {
  const colors = useColors();
  const rows = [
    ['Global Supply', `${groupThousands(totalSupply)} Equity`],
    ['Minting Phase', `Phase ${phase}`, GOLD],
    ['Next Halving', `at ${groupThousands(nextHalving)}`],
    ['Protocol Burn Rate', `${groupThousands(burnRate)}%`, colors.danger],
  ];
  return rows.map(([label, value, color]) => (
    <View key={label} style={styles.row}>
      <Text variant="cardBody" color="muted">
        {label}
      </Text>
      <Text variant="row" color={color ? colors.ink(color) : 'text'} style={styles.value}>
        {value}
      </Text>
    </View>
  ));
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'space-between', gap: ROW_GAP },
  value: { flexShrink: 1, fontVariant: ['tabular-nums'] },
});
