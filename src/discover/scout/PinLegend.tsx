import { StyleSheet, View } from 'react-native';
import { SIGNAL_COLORS, useColors } from '../../theme';
import { Text } from '../../ui/Text';
import { SUGGESTED_COLOR } from '../map/pins';

/** Explains the colours of the pins. */
export function PinLegend() {
  const { primary } = useColors();
  const rows = [
    [SIGNAL_COLORS.success, 'Planned (User)'],
    [SUGGESTED_COLOR, 'Auto Planned (Vibes)'],
    [primary, 'Other Events'],
  ];
  return (
    <View style={styles.row}>
      {rows.map(([color, text]) => (
        <View key={text} style={styles.entry}>
          <View style={[styles.dot, { backgroundColor: color }]} />
          <Text variant="small" color="text" numberOfLines={1}>
            {text}
          </Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 14, rowGap: 2, pointerEvents: 'none' },
  entry: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 10, height: 10, borderRadius: 3 },
});
