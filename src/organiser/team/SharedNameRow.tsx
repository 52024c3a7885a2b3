/*
 * Draws one of the host's names as a checkbox row with the number of people who share it. The
 * parent owns the selection; the row turns it into colours, a tick and the checked state for
 * screen readers, and hands taps back.
 */
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface SharedNameRowProps {
  label: string;
  icon: string;
  /** The host's own name. */
  name: string;
  /** 0 if there are too few people to show a number. */
  count: number;
  /**
   * Changes nothing by itself on a tap: the parent has to pass the new value after `onPress`.
   */
  selected: boolean;
  onPress: () => void;
}

/**
 * Takes the place of a count of 0, both on screen and in the accessibility label, so the row does
 * not claim that nobody shares the name. A count of 7 appears as the number.
 */
const FEW_PEOPLE_TEXT = 'Fewer than 3';

export function SharedNameRow({ label, icon, name, count, selected, onPress }: SharedNameRowProps) {
  const colors = useColors();
  return (
    <PressableScale
      accessibilityRole="checkbox"
      accessibilityLabel={`${label}, ${name}, ${count || FEW_PEOPLE_TEXT}`}
      accessibilityState={{ checked: selected }}
      haptic="select"
      scaleTo={0.98}
      onPress={onPress}
      style={[
        styles.row,
        selected
          ? { backgroundColor: colors.tint, borderColor: colors.primary }
          : { backgroundColor: colors.fill, borderColor: 'transparent' },
      ]}
    >
      <Icon name={icon} size={20} color={selected ? 'primaryInk' : 'muted'} />
      <View style={styles.text}>
        <Text variant="caption" color="text">
          {label}
        </Text>
        <Text variant="heading" accessibilityRole="text" numberOfLines={1}>
          {name}
        </Text>
      </View>
      {count ? (
        <Text variant="number">{groupThousands(count)}</Text>
      ) : (
        <Text variant="caption" style={styles.few}>
          {FEW_PEOPLE_TEXT}
        </Text>
      )}
      <View
        style={[
          styles.tick,
          selected
            ? { backgroundColor: colors.primary, borderColor: colors.primary }
            : { borderColor: colors.muted },
        ]}
      >
        {selected && <Icon name="check" size={16} color="onPrimary" />}
      </View>
    </PressableScale>
  );
}

/**
 * Both states keep the 2-wide border, which is transparent when unselected, so ticking a row does
 * not shift its content. `few` may shrink and wrap, while `text` holds at least 100 for the name.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 68,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    borderWidth: 2,
    borderRadius: RADIUS.input,
    paddingHorizontal: SPACING.md,
    paddingVertical: SPACING.sm,
    marginBottom: SPACING.sm,
  },
  text: { flex: 1, minWidth: 100 },
  few: { flexShrink: 1 },
  tick: {
    width: 28,
    height: 28,
    borderRadius: 14,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
