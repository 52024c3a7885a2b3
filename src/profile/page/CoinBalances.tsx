import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { useBalances } from '../../data/economy/useBalances';
import { openWallet } from '../../shell/openWallet';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { GlassView } from '../../ui/glass/GlassView';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { Text } from '../../ui/Text';

const PINK = '#ff00a0';

export function CoinBalances({ userId, refreshKey }: { userId: string; refreshKey: number }) {
  const { value, state, reload } = useBalances(userId, refreshKey);
  if (!value && state === 'error') return <InlineError title="Coins unavailable" onRetry={reload} />;
  return (
    <GlassView style={styles.panel}>
      <Balance icon="database" label="Coins" value={value ? groupThousands(value.coins) : '…'} />
      <Balance
        icon="diamond-stone"
        material
        color={PINK}
        label="Diamonds"
        value={value ? value.diamonds.toFixed(1) : '…'}
      />
      <Button kind="smallOutline" label="Manage" onPress={() => void openWallet()} />
    </GlassView>
  );
}

interface BalanceProps {
  icon: string;
  material?: boolean;
  color?: string;
  label: string;
  value: string;
}

function Balance({ icon, material, color, label, value }: BalanceProps) {
  const colors = useColors();
  return (
    <View style={styles.figure}>
      <Text variant="over">{label}</Text>
      <View style={styles.value}>
        <Icon name={icon} material={material} size={18} color={color ? colors.ink(color) : 'primaryInk'} />
        <Text variant="number">{value}</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, padding: SPACING.md },
  figure: { flex: 1, gap: SPACING.xs },
  value: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
});
