import { StyleSheet, View } from 'react-native';
import { useToday } from '../../core/hooks/useMinute';
import type { ServiceBooking } from '../../data/economy/escrowService';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Text } from '../../ui/Text';
import { scheduledTimeText } from './bookingText';

type BookingDetailFields = Pick<
  ServiceBooking,
  'pickup_address' | 'dropoff_address' | 'scheduled_at' | 'cargo_type' | 'created_at'
>;

export function BookingDetails({ job }: { job: BookingDetailFields }) {
  const colors = useColors();
  const { pickup_address, dropoff_address, scheduled_at, cargo_type, created_at } = job;
  return (
    <View style={[styles.block, { backgroundColor: colors.fill }]}>
      <View aria-hidden style={styles.way}>
        <View style={[styles.start, { borderColor: colors.muted }]} />
        <View style={[styles.line, { backgroundColor: colors.line }]} />
        <View style={[styles.end, { backgroundColor: colors.primary }]} />
      </View>
      <View style={styles.rows}>
        <View role="group" aria-label="From" style={styles.row}>
          <Text variant="cardBody" style={styles.place}>
            {pickup_address || 'Address removed'}
          </Text>
          <Text variant="label" style={styles.fact}>
            {scheduledTimeText(scheduled_at, created_at, useToday())}
          </Text>
        </View>
        <View role="group" aria-label="To" style={styles.row}>
          <Text variant="cardBody" style={styles.place}>
            {dropoff_address || '–'}
          </Text>
          <Text variant="caption" style={styles.fact}>
            {cargo_type}
          </Text>
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  block: { flexDirection: 'row', gap: ROW_GAP, borderRadius: RADIUS.input, padding: ROW_GAP },
  way: { alignItems: 'center', paddingVertical: 6 },
  start: { width: 9, height: 9, borderRadius: 5, borderWidth: 2 },
  line: { flex: 1, width: 2, marginVertical: 2 },
  end: { width: 9, height: 9, borderRadius: 5 },
  rows: { flex: 1, minWidth: 0, gap: SPACING.xs },
  row: { flexDirection: 'row', gap: ROW_GAP, alignItems: 'baseline' },
  place: { flex: 1, minWidth: 0 },
  fact: { flexShrink: 0, maxWidth: '50%', textAlign: 'right' },
});
