import { StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { playerOVR, ratingText } from '../../data/sport/talentConfig';
import type { TopPlayer } from '../../data/sport/talentEngine';
import { useRoles } from '../../theme';
import { AnimatedCounter } from '../../ui/motion/AnimatedCounter';
import { Text } from '../../ui/Text';
import { labelOf, type Metric, metricValue } from './ranked';

/** What the board counts, and how good somebody is over all. */
export function BoardFigures({ row, metric }: { row: TopPlayer; metric: Metric }) {
  const roles = useRoles();
  return (
    <>
      <View style={styles.value}>
        <AnimatedCounter
          value={metricValue(row, metric)}
          format={metric === 'rating' ? ratingText : grouped}
        />
        <Text variant="over" color="muted">
          {labelOf(metric)}
        </Text>
      </View>
      <View style={[styles.overall, { backgroundColor: roles.tint }]}>
        <Text variant="label" color="primaryInk">{`OVR ${playerOVR(row)}`}</Text>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  value: { alignItems: 'center' },
  overall: { paddingHorizontal: 8, paddingVertical: 2, borderRadius: 11 },
});
