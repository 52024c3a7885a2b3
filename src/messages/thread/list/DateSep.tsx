/*
 * Draws a label between two thin lines; the caller passes the finished text.
 */
import { StyleSheet, View } from 'react-native';
import { ROW_GAP, useColors } from '../../../theme';
import { Text } from '../../../ui/Text';

export function DateSep({ label }: { label: string }) {
  const { line } = useColors();
  return (
    <View style={styles.row}>
      <View style={[styles.line, { backgroundColor: line }]} />
      <Text variant="label" color="muted">
        {label}
      </Text>
      <View style={[styles.line, { backgroundColor: line }]} />
    </View>
  );
}

/**
 * Both lines have flex 1, so they share the leftover width equally and the label stays centred
 * whatever its length.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, paddingTop: 14, paddingBottom: 8 },
  line: { flex: 1, height: 1 },
});
