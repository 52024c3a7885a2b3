import { StyleSheet, View } from 'react-native';
import { SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import { toPercentage } from './tutorialGroups';

export function ProgressBanner({ completed, total }: { completed: number; total: number }) {
  const colors = useColors();
  const share = toPercentage(completed, total);
  const isComplete = share === 100;
  return (
    <View role="group" aria-label="Your Zuzez Academy Progress" style={styles.banner}>
      <View style={styles.line}>
        <Text variant="caption" style={styles.words}>
          <Text variant="number">{completed}</Text>
          {` of ${total} moves locked in`}
        </Text>
        <Text variant="row">{`${share}%`}</Text>
      </View>
      <ProgressBar
        label="Your Zuzez Academy Progress"
        value={share / 100}
        color={isComplete ? SIGNAL_COLORS.success : undefined}
      />
      {isComplete && (
        <View style={styles.master}>
          <Icon name="award" size={16} color={colors.ink(SIGNAL_COLORS.success)} />
          <Text variant="label" color={colors.ink(SIGNAL_COLORS.success)}>
            Yolv Master — you know every move!
          </Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  banner: { gap: SPACING.sm },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: SPACING.sm },
  words: { flex: 1 },
  master: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
});
