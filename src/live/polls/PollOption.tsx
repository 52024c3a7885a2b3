/*
 * Shows one option of a ballot as a radio button or a checkbox, depending on whether the poll
 * allows several choices. It keeps no state: the parent says whether it is picked and changes that
 * on a press.
 */
import { StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface PollOptionProps {
  option: string;
  isPicked: boolean;
  allowsMultiple: boolean;
  onPress: () => void;
}

/** Poll option before voting, with the height of a result bar to avoid a layout shift. */
export function PollOption({ option, isPicked, allowsMultiple, onPress }: PollOptionProps) {
  const colors = useColors();
  // Role, mark and symbol follow the same flag, so what is spoken matches what is seen: a round
  // mark with a dot for one choice, a rounded square with a check for several. The border is
  // transparent rather than absent when not picked, so picking doesn't move the text.
  return (
    <PressableScale
      accessibilityRole={allowsMultiple ? 'checkbox' : 'radio'}
      accessibilityLabel={option}
      accessibilityState={{ checked: isPicked }}
      haptic="select"
      scaleTo={0.98}
      onPress={onPress}
      style={[
        styles.option,
        {
          backgroundColor: isPicked ? colors.tint : colors.fill,
          borderColor: isPicked ? colors.primaryInk : 'transparent',
        },
      ]}
    >
      <View
        style={[
          styles.mark,
          allowsMultiple && styles.square,
          { borderColor: isPicked ? colors.primary : colors.muted },
          isPicked && { backgroundColor: colors.primary },
        ]}
      >
        {isPicked &&
          (allowsMultiple ? (
            <Icon name="check" size={14} color="onPrimary" />
          ) : (
            <View style={[styles.dot, { backgroundColor: colors.onPrimary }]} />
          ))}
      </View>
      <Text variant="row" style={styles.words}>
        {option}
      </Text>
    </PressableScale>
  );
}

/**
 * The minimum height of 44 and the vertical padding of 6 match the result bar's; change them
 * together, or the card jumps after voting.
 */
const styles = StyleSheet.create({
  option: {
    minHeight: 44,
    borderRadius: 10,
    borderWidth: 1.5,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: SPACING.md,
    paddingVertical: 6,
  },
  mark: {
    width: 20,
    height: 20,
    borderRadius: 10,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
  square: { borderRadius: 6 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  words: { flex: 1, minWidth: 0 },
});
