import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { AnimatedCounter } from '../../ui/motion/AnimatedCounter';
import { Text } from '../../ui/Text';
import type { WrappedYear } from '../nights/wrapped';

/** Number that counts up from 0 the first time it is shown. */
function AnimatedStat({ value, label, isActive }: { value: number; label: string; isActive: boolean }) {
  const colors = useColors();
  const [count, setCount] = useState(isActive ? 0 : value);
  useEffect(() => setCount(value), [value]);
  return (
    <View
      accessible
      aria-label={`${value} ${label}`}
      style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]}
    >
      <AnimatedCounter value={count} format={groupThousands} color="primaryInk" style={styles.value} />
      <Text variant="row" color="muted">
        {label}
      </Text>
    </View>
  );
}

export function StatsSlide({ wrapped, isActive }: { wrapped: WrappedYear; isActive: boolean }) {
  const { headline, total, venueCount, cityCount } = wrapped;
  return (
    <View style={styles.slide}>
      <Text variant="title" center>
        {headline}
      </Text>
      <AnimatedStat value={total} label="Nights Out" isActive={isActive} />
      <AnimatedStat value={venueCount} label="Venues Visited" isActive={isActive} />
      <AnimatedStat value={cityCount} label="Cities Conquered" isActive={isActive} />
    </View>
  );
}

const styles = StyleSheet.create({
  slide: { alignSelf: 'stretch', gap: ROW_GAP },
  card: {
    alignItems: 'center',
    paddingVertical: GUTTER,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    marginTop: SPACING.xs,
  },
  value: { fontSize: 64, lineHeight: 70, letterSpacing: -2 },
});
