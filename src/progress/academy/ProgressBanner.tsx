import { StyleSheet, View } from 'react-native';
import { SIGNAL, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import { shareOf } from './shelves';

/** How much of the academy somebody knows. */
export function ProgressBanner({ completed, total }: { completed: number; total: number }) {
  const roles = useRoles();
  const share = shareOf(completed, total);
  const isWhole = share === 100;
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
        color={isWhole ? SIGNAL.success : undefined}
      />
      {isWhole && (
        <View style={styles.master}>
          <Icon name="award" size={16} color={roles.ink(SIGNAL.success)} />
          <Text variant="label" color={roles.ink(SIGNAL.success)}>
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
