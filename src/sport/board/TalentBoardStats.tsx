import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { formatRating, playerOVR } from '../../data/sport/talentConfig';
import type { TopPlayer } from '../../data/sport/talentEngine';
import { useColors } from '../../theme';
import { AnimatedCounter } from '../../ui/motion/AnimatedCounter';
import { Text } from '../../ui/Text';
import { metricLabel, metricValue, type TalentMetric } from './talentRanking';

/** The player's ranked value and overall rating. */
export function TalentBoardStats({ row, metric }: { row: TopPlayer; metric: TalentMetric }) {
  const colors = useColors();
  return (
    <>
      <View style={styles.value}>
        <AnimatedCounter
          value={metricValue(row, metric)}
          format={metric === 'rating' ? formatRating : groupThousands}
        />
        <Text variant="over" color="muted">
          {metricLabel(metric)}
        </Text>
      </View>
      <View style={[styles.overall, { backgroundColor: colors.tint }]}>
        <Text variant="label" color="primaryInk">{`OVR ${playerOVR(row)}`}</Text>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  value: { alignItems: 'center' },
  overall: { paddingHorizontal: 8, paddingVertical: 2, borderRadius: 11 },
});
