/*
 * Lays out label and value pairs as equally wide cells, each announced by screen readers as one
 * phrase such as "Taps: 12". Labels serve as React keys, so they must differ within one row.
 */
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Text } from '../../ui/Text';

/** Labelled values in one row, for list items. */
export const InlineStats = ({ stats }: { stats: readonly (readonly [label: string, value: string])[] }) => (
  <View style={styles.row}>
    {stats.map(([label, value]) => (
      <View key={label} accessible accessibilityLabel={`${label}: ${value}`} style={styles.cell}>
        <Text variant="row" numberOfLines={1} style={styles.value}>
          {value}
        </Text>
        <Text variant="small" numberOfLines={1}>
          {label}
        </Text>
      </View>
    ))}
  </View>
);

/**
 * Digits of equal width keep the values steady when they change.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: SPACING.sm },
  cell: { flex: 1, minWidth: 0 },
  value: { fontVariant: ['tabular-nums'] },
});
