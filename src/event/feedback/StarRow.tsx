import { StyleSheet, View } from 'react-native';
import { StarPicker } from '../../ui/Stars';
import { Text } from '../../ui/Text';

interface StarRowProps {
  label: string;
  /** 0 if no star is selected. */
  value: number;
  onChange: (stars: number) => void;
  color: string;
}

export function StarRow({ label, value, onChange, color }: StarRowProps) {
  return (
    <View style={styles.row}>
      <Text variant="over" style={styles.label}>
        {label}
      </Text>
      <StarPicker label={label} value={value} onChange={onChange} color={color} />
      <Text variant="row" color="muted" style={styles.value}>
        {value > 0 ? `${value}.0` : ''}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  // Fits the longest of the three labels, so that the stars are aligned.
  label: { flexGrow: 1, minWidth: 108 },
  value: { width: 34, textAlign: 'right', fontVariant: ['tabular-nums'] },
});
