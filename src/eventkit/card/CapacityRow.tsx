import { StyleSheet, View } from 'react-native';
import { SPACING, useRoles } from '../../theme';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import { capacityLine } from './cardText';
import type { CardEvent } from './props';

/** How full it is; nothing where everybody fits in. */
export function CapacityRow({ event, color }: { event: CardEvent; color: string }) {
  const roles = useRoles();
  const line = capacityLine(event);
  if (!line) return null;
  const { going, percent, left, isFull } = line;
  return (
    <View style={styles.box}>
      <ProgressBar value={percent / 100} label={`${percent}% capacity filled`} color={color} height={4} />
      <View style={styles.people}>
        <Text variant="label" style={styles.going}>
          {going} going
        </Text>
        {isFull && <View style={[styles.dot, { backgroundColor: roles.danger }]} />}
        <Text variant="label" color={isFull ? roles.ink(roles.danger) : 'muted'} style={styles.text}>
          {left}
        </Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { gap: SPACING.sm },
  people: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, minHeight: 24 },
  going: { flex: 1, letterSpacing: 0, fontWeight: '600' },
  text: { letterSpacing: 0, fontWeight: '600' },
  dot: { width: 8, height: 8, borderRadius: 4 },
});
