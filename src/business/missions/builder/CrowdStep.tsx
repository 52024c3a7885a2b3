/*
 * Renders the targeting page of the mission form, with an estimate of the crowd size above one
 * section per taxonomy category. The estimate is not stored: a render computes it from the
 * `targeting` prop and a member count read through `RetentionManager`. The targeting itself
 * belongs to the parent.
 */
import { StyleSheet, View } from 'react-native';
import { grouped } from '../../../core/text/grouped';
import { estimateReach, TARGETING_TAXONOMY, type Targeting } from '../../../data/business/targeting';
import { useRead } from '../../../data/kit/useRead';
import { RetentionManager } from '../../../data/progress/retentionManager';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../../theme';
import { Text } from '../../../ui/Text';
import { NO_VALUE } from '../figures';
import { TargetingSection } from './TargetingSection';

interface CrowdStepProps {
  targeting: Targeting;
  onAnswer: (category: keyof Targeting, field: string, answer: string[] | string) => void;
}

/**
 * A count of 0 becomes undefined, so the page shows `NO_VALUE` instead of an estimate based on
 * nobody. It stands outside the component so that the function stays the same one across renders.
 */
const readMembers = async () => (await RetentionManager.getGlobalStats()).users || undefined;

/** Whom the mission is for, and roughly how many they are. */
export function CrowdStep({ targeting, onAnswer }: CrowdStepProps) {
  const roles = useRoles();
  // While `members` has no value, the page shows `NO_VALUE` in place of the number.
  const { value: members } = useRead('members', readMembers);
  return (
    <View style={styles.page}>
      <View role="status" style={[styles.reach, { backgroundColor: roles.tint }]}>
        <Text variant="caption">Estimated Crowd Size</Text>
        <Text variant="display" accessibilityRole="text">
          {members ? grouped(estimateReach(targeting, members)) : NO_VALUE}
        </Text>
        <Text variant="caption" center>
          Tune your targeting to narrow or widen The Crowd
        </Text>
      </View>
      {TARGETING_TAXONOMY.map((category) => (
        <TargetingSection
          key={category.key}
          category={category}
          answers={targeting[category.key]}
          onAnswer={onAnswer}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: ROW_GAP },
  reach: { alignItems: 'center', gap: SPACING.xs, borderRadius: RADIUS.glass, padding: SPACING.md },
});
