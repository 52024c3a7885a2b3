import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { AnimatedCounter } from '../../ui/motion/AnimatedCounter';
import { Text } from '../../ui/Text';
import type { WrappedYear } from '../nights/wrapped';

/** Number that counts up from 0 the first time it is shown. */
function AnimatedStat({ value, label, runs }: { value: number; label: string; runs: boolean }) {
  const colors = useColors();
  const [count, setCount] = useState(runs ? 0 : value);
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

export function StatsSlide({ wrapped, runs }: { wrapped: WrappedYear; runs: boolean }) {
  const { headline, total, venueCount, cityCount } = wrapped;
  return (
    <View style={styles.slide}>
      <Text variant="title" center>
        {headline}
      </Text>
      <AnimatedStat value={total} label="Nights Out" runs={runs} />
      <AnimatedStat value={venueCount} label="Venues Visited" runs={runs} />
      <AnimatedStat value={cityCount} label="Cities Conquered" runs={runs} />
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
