import { StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { useRead } from '../../data/kit/useRead';
import { RetentionManager } from '../../data/progress/retentionManager';
import { GOLD, ROW_GAP, useRoles } from '../../theme';
import { ListStates } from '../../ui/ListStates';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { GoldPanel } from './GoldPanel';
import { type MintStatus, mintStatus } from './mintStatus';

/** How much equity there is, and when it gets scarcer. */
export function Mint() {
  const { state, value, reload } = useRead('mint', async () => {
    // Whoever looks is counted: nobody at all means that nothing was read.
    const { users } = await RetentionManager.getGlobalStats();
    return users ? mintStatus(users) : undefined;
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
        {value && <Figures {...value} />}
      </ListStates>
    </GoldPanel>
  );
}

function Figures({ totalSupply, phase, nextHalving, burnRate }: MintStatus) {
  const roles = useRoles();
  const rows = [
    ['Global Supply', `${grouped(totalSupply)} Equity`],
    ['Minting Phase', `Phase ${phase}`, GOLD],
    ['Next Halving', `at ${grouped(nextHalving)}`],
    ['Protocol Burn Rate', `${grouped(burnRate)}%`, roles.danger],
  ];
  return rows.map(([label, value, color]) => (
    <View key={label} style={styles.row}>
      <Text variant="cardBody" color="muted">
        {label}
      </Text>
      <Text variant="row" color={color ? roles.ink(color) : 'text'} style={styles.value}>
        {value}
      </Text>
    </View>
  ));
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'space-between', gap: ROW_GAP },
  value: { flexShrink: 1, fontVariant: ['tabular-nums'] },
});
