/*
 * Draws the form's steps as a row of numbered circles joined by lines, and lists the step names.
 * The current step alone decides how a circle looks and whether it can be pressed, so going back
 * from step 3 to step 2 locks step 3 again. The component keeps no state; a press reports the step
 * number to the caller.
 */
import { StyleSheet, View } from 'react-native';
import { SIGNAL_COLORS, SPACING, useColors } from '../../../theme';
import { Icon } from '../../../ui/Icon';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';

/**
 * The position sets the step number, starting at 1. `findMissionProblem` returns these numbers and
 * `LAST_MISSION_STEP` is the length of this list, so reordering or inserting steps needs matching
 * changes there. The labels also serve as React keys and must differ.
 */
export const MISSION_STEPS = [
  'Mission Details',
  'Creative & War Chest',
  'Crowd Targeting',
  'Yolv Phases',
] as const;

/** Shows the current step of the form; completed steps are pressable. */
export function StepIndicator({
  step,
  onSelectStep,
}: {
  /**
   * Counts from 1, unlike the array index.
   */
  step: number;
  onSelectStep: (step: number) => void;
}) {
  const colors = useColors();
  return (
    <View role="list" aria-label="Steps" style={styles.row}>
      {MISSION_STEPS.map((label, index) => {
        const number = index + 1;
        // At step 3, circles 1 and 2 show a check, 3 has the primary color, and 4 is gray and
        // disabled. The lines leading to 2 and 3 are green, since a line is colored when the step
        // on its right has been reached.
        const isDone = number < step;
        const isNow = number === step;
        const background = isDone ? SIGNAL_COLORS.success : isNow ? colors.primary : colors.fillStrong;
        return (
          <View key={label} role="listitem" style={styles.step}>
            {index > 0 && (
              <View
                style={[
                  styles.line,
                  { backgroundColor: number <= step ? SIGNAL_COLORS.success : colors.fillStrong },
                ]}
              />
            )}
            <PressableScale
              accessibilityLabel={`Step ${number}: ${label}${isDone ? ', done' : ''}`}
              accessibilityState={{ selected: isNow, disabled: number > step }}
              disabled={number > step}
              onPress={() => onSelectStep(number)}
              style={styles.press}
            >
              <View style={[styles.circle, { backgroundColor: background }]}>
                {isDone ? (
                  <Icon name="check" size={16} color={colors.on(background)} />
                ) : (
                  <Text variant="label" color={isNow ? colors.on(background) : 'muted'}>
                    {number}
                  </Text>
                )}
              </View>
              <Text variant="small" center color={isNow ? 'text' : 'muted'} style={styles.label}>
                {label}
              </Text>
            </PressableScale>
          </View>
        );
      })}
    </View>
  );
}

/**
 * The steps share the width equally, so a line shifted left by half a step runs from the previous
 * circle's center to this one. Its top of 13 plus half its height of 2 gives 14, the middle of a
 * 28-high circle; change these sizes together.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', paddingVertical: SPACING.sm },
  step: { flex: 1 },
  press: { alignItems: 'center', gap: 6, paddingHorizontal: 4 },
  circle: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
  // Connects two step circles.
  line: { position: 'absolute', top: 13, left: '-50%', width: '100%', height: 2 },
  label: { fontSize: 11, lineHeight: 14, maxWidth: 90 },
});
