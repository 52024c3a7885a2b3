import { StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { useBalances } from '../../data/economy/useBalances';
import { openWallet } from '../../shell/openWallet';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { GlassView } from '../../ui/glass/GlassView';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { Text } from '../../ui/Text';

const PINK = '#ff00a0';

/** What the person bought, and what they were given. */
export function Coins({ userId, turn }: { userId: string; turn: number }) {
  const { value, state, reload } = useBalances(userId, turn);
  if (!value && state === 'error') return <InlineError title="Coins unavailable" onRetry={reload} />;
  return (
    <GlassView style={styles.panel}>
      <Figure icon="database" label="Coins" value={value ? grouped(value.coins) : '…'} />
      <Figure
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

interface FigureProps {
  icon: string;
  material?: boolean;
  color?: string;
  label: string;
  value: string;
}

function Figure({ icon, material, color, label, value }: FigureProps) {
  const roles = useRoles();
  return (
    <View style={styles.figure}>
      <Text variant="over">{label}</Text>
      <View style={styles.value}>
        <Icon name={icon} material={material} size={18} color={color ? roles.ink(color) : 'primaryInk'} />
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
