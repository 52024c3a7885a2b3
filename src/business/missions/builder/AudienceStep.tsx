/*
 * Shows an estimated audience size above one section for each targeting category. The member count
 * is read once under a fixed key, and the estimate is computed again from it on each render, so it
 * follows the targeting without another request. The targeting itself belongs to the parent, and
 * changes go up through a callback.
 */
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../../core/text/numbers';
import { estimateReach, TARGETING_TAXONOMY, type Targeting } from '../../../data/business/targeting';
import { useRead } from '../../../data/kit/useRead';
import { RetentionManager } from '../../../data/progress/retentionManager';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../../theme';
import { Text } from '../../../ui/Text';
import { NO_VALUE } from '../formatStats';
import { TargetingSection } from './TargetingSection';

interface AudienceStepProps {
  targeting: Targeting;
  /**
   * Category and field together name the value to replace. The value is a list or a single string,
   * depending on the field.
   */
  onTargetingChange: (category: keyof Targeting, field: string, value: string[] | string) => void;
}

/**
 * Turns a count of 0 into undefined, so the step shows NO_VALUE and not an estimate based on no
 * members.
 */
const readMemberCount = async () => (await RetentionManager.getGlobalStats()).users || undefined;

/** Targeting of the mission and an estimate of its reach. */
export function AudienceStep({ targeting, onTargetingChange }: AudienceStepProps) {
  const colors = useColors();
  const { value: members } = useRead('members', readMemberCount);
  // The same placeholder stands while the count is loading.
  return (
    <View style={styles.page}>
      <View role="status" style={[styles.reach, { backgroundColor: colors.tint }]}>
        <Text variant="caption">Estimated Crowd Size</Text>
        <Text variant="display" accessibilityRole="text">
          {members ? groupThousands(estimateReach(targeting, members)) : NO_VALUE}
        </Text>
        <Text variant="caption" center>
          Tune your targeting to narrow or widen The Crowd
        </Text>
      </View>
      {TARGETING_TAXONOMY.map((category) => (
        <TargetingSection
          key={category.key}
          category={category}
          values={targeting[category.key]}
          onTargetingChange={onTargetingChange}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: ROW_GAP },
  reach: { alignItems: 'center', gap: SPACING.xs, borderRadius: RADIUS.glass, padding: SPACING.md },
});
