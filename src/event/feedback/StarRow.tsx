import { StyleSheet, View } from 'react-native';
import { StarPicker } from '../../ui/Stars';
import { Text } from '../../ui/Text';

interface StarRowProps {
  label: string;
  /** 0 until a star was tapped. */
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
  // The longest of the three: the stars of all rows stand under each other.
  label: { flexGrow: 1, minWidth: 108 },
  value: { width: 34, textAlign: 'right', fontVariant: ['tabular-nums'] },
});
