import { StyleSheet, View } from 'react-native';
import { SPACING, useRoles } from '../../theme';
import { GlassView } from '../../ui/glass/GlassView';
import { AnimatedCounter } from '../../ui/motion/AnimatedCounter';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';

const FEW = 10;
const NEARLY_FULL = 0.8;

/** How many places are taken, while there are any left. */
export function CapacityCard({ page: { event, capacity, spotsLeft, isSoldOut, isOver } }: OfPage) {
  const roles = useRoles();
  if (!capacity || isSoldOut || isOver || spotsLeft === null) return null;
  const fill = event.going / capacity;
  return (
    <GlassView style={styles.card}>
      <View style={styles.line}>
        <Text variant="caption">
          <AnimatedCounter value={event.going} color="text" />
          {`  / ${capacity} Locked In`}
        </Text>
        <Text variant="row" color={spotsLeft < FEW ? roles.ink(roles.danger) : 'primaryInk'}>
          {`${spotsLeft} spot${spotsLeft === 1 ? '' : 's'} left`}
        </Text>
      </View>
      <ProgressBar
        value={fill}
        label="Places taken"
        color={fill > NEARLY_FULL ? roles.danger : roles.primary}
      />
    </GlassView>
  );
}

const styles = StyleSheet.create({
  card: { padding: 16, gap: 12 },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: SPACING.sm },
});
