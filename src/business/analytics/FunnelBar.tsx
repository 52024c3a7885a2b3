import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { ROW_GAP } from '../../theme';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import { NO_VALUE } from '../missions/formatStats';

interface FunnelBarProps {
  label: string;
  /** Null: not measured. */
  value: number | null;
  max: number;
  color: string;
}

/** Step of the funnel, as a share of its first step. */
export const FunnelBar = ({ label, value, max, color }: FunnelBarProps) => (
  <View style={styles.row}>
    <Text variant="caption" style={styles.label}>
      {label}
    </Text>
    <ProgressBar label={label} value={(value ?? 0) / Math.max(max, 1)} color={color} style={styles.bar} />
    <Text variant="label" style={styles.value}>
      {value === null ? NO_VALUE : groupThousands(value)}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  label: { width: 64 },
  bar: { flex: 1, alignSelf: 'center' },
  value: { minWidth: 52, textAlign: 'right', fontVariant: ['tabular-nums'] },
});
