import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Countdown, type TimeLeft } from '../../ui/Countdown';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';

const two = (value: number) => String(value).padStart(2, '0');

/** Two digits over the letter of their unit. */
export function CountdownUnit({ value, label }: { value: number; label: string }) {
  return (
    <View style={styles.unit}>
      <Text variant="title" color="primaryInk" accessibilityRole="text" style={styles.digits}>
        {two(value)}
      </Text>
      <Text variant="over">{label}</Text>
    </View>
  );
}

const unitsOf = ({ days, hours, minutes, seconds }: TimeLeft): [label: string, value: number][] => [
  ...(days ? [['D', days] as [string, number]] : []),
  ['H', hours],
  ['M', minutes],
  ...(days ? [] : [['S', seconds] as [string, number]]),
];

const spoken = ({ days, hours, minutes }: TimeLeft) =>
  `${days ? `${days} days, ` : ''}${hours} hours and ${minutes} minutes until the Yolv`;

/** How long until it starts. Only the digits are drawn anew. */
export function CountdownBar({ page: { start, hasStarted, isCancelled, onStart } }: OfPage) {
  const roles = useRoles();
  if (!start || hasStarted || isCancelled) return null;
  return (
    <View style={[styles.bar, { backgroundColor: roles.fill }]}>
      <Icon name="clock" size={18} color="muted" />
      <Countdown to={start} onOver={onStart}>
        {(left) => (
          <View accessible role="timer" aria-label={spoken(left)} style={styles.units}>
            {unitsOf(left).map(([label, value], at) => (
              <View key={label} style={styles.pair}>
                {at > 0 && (
                  <Text variant="title" color="muted" accessibilityRole="text">
                    :
                  </Text>
                )}
                <CountdownUnit label={label} value={value} />
              </View>
            ))}
          </View>
        )}
      </Countdown>
      <Text variant="caption" style={styles.until}>
        until the Yolv
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    minHeight: 70,
    borderRadius: RADIUS.glass,
    paddingHorizontal: 16,
    paddingVertical: 10,
  },
  units: { flexDirection: 'row' },
  pair: { flexDirection: 'row', gap: SPACING.sm, marginLeft: SPACING.sm },
  unit: { alignItems: 'center', minWidth: 34 },
  digits: { fontVariant: ['tabular-nums'] },
  until: { flex: 1, textAlign: 'right' },
});
