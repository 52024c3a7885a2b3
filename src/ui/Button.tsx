/*
 * Renders a pressable label with an optional icon in one of several looks. The kind decides
 * everything visual: `buttonColors` turns it into a background, text and border colour, while
 * `Button` picks the size, icon size and text variant from it. The disabled state then overrides
 * these colours, and the busy state covers the label with a spinner. Presses, haptics and the ref
 * are left to `PressableScale`.
 */
import { ActivityIndicator, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { alpha, type Colors, SPACING, useColors } from '../theme';
import { Icon } from './Icon';
import { PressableScale, type PressableScaleProps } from './PressableScale';
import { Text } from './Text';

/**
 * The prefix `small` has a meaning: `Button` tests for it to choose the compact size, so a new
 * kind with this prefix becomes 36 high. A new kind also needs a case in `buttonColors`, which has
 * no default.
 */
export type ButtonKind =
  /** The main action of a screen. */
  | 'primary'
  | 'secondary'
  /** Inside a card, in a soft colour. */
  | 'soft'
  | 'danger'
  | 'dangerSoft'
  /** Text without a background. */
  | 'ghost'
  | 'small'
  /** For buttons repeated in list rows: "Invite", "Follow". */
  | 'smallSoft'
  | 'smallQuiet'
  | 'smallOutline'
  /** The completed state of a small button, with a check mark: "Following". */
  | 'smallDone';

export type ButtonProps = {
  ref?: PressableScaleProps['ref'];
  label: string;
  onPress?: () => void;
  kind?: ButtonKind;
  /**
   * Without a value, `smallDone` shows a check mark and the other kinds show no icon.
   */
  icon?: string;
  material?: boolean;
  iconAt?: 'start' | 'end';
  /** Replaces the primary colour, for example with a category's colour. */
  color?: string;
  /**
   * Blocks presses like `disabled`, but keeps the normal colours and shows a spinner.
   */
  busy?: boolean;
  disabled?: boolean;
  /** Fills the available width. */
  wide?: boolean;
  /** Screen reader label, if the visible one isn't enough. */
  accessibilityLabel?: string;
  haptic?: PressableScaleProps['haptic'];
  /**
   * Applied last, so it overrides the look of the kind.
   */
  style?: StyleProp<ViewStyle>;
  testID?: string;
};

/**
 * Returns the colours of an enabled button; a missing background or border means that none is
 * drawn. The custom colour affects only `primary`, `small`, `soft`, `smallSoft`, `ghost` and
 * `smallOutline`. The other kinds ignore it, so that a dangerous or completed action looks the
 * same everywhere.
 */
function buttonColors(
  colors: Colors,
  kind: ButtonKind,
  customColor?: string,
): { background?: string; text: string; border?: string } {
  const color = customColor ?? colors.primary;
  switch (kind) {
    case 'primary':
    case 'small':
      return { background: color, text: colors.on(color) };
    case 'secondary':
    case 'smallQuiet':
      return { background: colors.fillStrong, text: colors.text };
    case 'soft':
    case 'smallSoft':
      // The theme has ready-made tints for its primary colour; for a custom one, they are derived
      // here.
      return customColor
        ? { background: colors.soft(customColor), text: colors.softInk(customColor) }
        : { background: colors.tint, text: colors.primaryInk };
    case 'smallDone':
      return { text: colors.muted, border: colors.line };
    case 'danger':
      return { background: colors.dangerSolid, text: '#ffffff' };
    case 'dangerSoft':
      return { background: alpha(colors.danger, 0.14), text: colors.softInk(colors.danger) };
    case 'ghost':
      return { text: customColor ? colors.ink(customColor) : colors.primaryInk };
    case 'smallOutline':
      return customColor
        ? { text: colors.ink(customColor), border: alpha(customColor, 0.4) }
        : { text: colors.primaryInk, border: colors.tintLine };
  }
}

export function Button({
  ref,
  label,
  onPress,
  kind = 'primary',
  icon = kind === 'smallDone' ? 'check' : undefined,
  material,
  iconAt = 'start',
  color,
  busy = false,
  disabled = false,
  wide,
  accessibilityLabel,
  haptic,
  style,
  testID,
}: ButtonProps) {
  const colors = useColors();
  const small = kind.startsWith('small');
  const size = small
    ? styles.small
    : kind === 'soft'
      ? styles.inCard
      : kind === 'ghost'
        ? styles.ghost
        : styles.large;
  // Busy wins over disabled: a form that sets both while it is sending keeps its colours instead
  // of turning grey.
  const isDisabled = disabled && !busy;
  const palette = buttonColors(colors, kind, color);
  const text = isDisabled ? colors.muted : palette.text;
  const iconElement = icon && (
    <Icon name={icon} material={material} size={small || kind === 'ghost' ? 16 : 18} color={text} />
  );
  // While busy, the content is only made transparent, not removed, so the button keeps its width
  // and the layout around it doesn't jump. Small buttons are 36 high, and a `hitSlop` of 4 on both
  // sides brings the touch target to 44. A disabled `ghost` gets no grey fill, since it has no
  // background to begin with.
  return (
    <PressableScale
      ref={ref}
      accessibilityLabel={accessibilityLabel ?? label}
      accessibilityState={{ disabled: disabled || busy, busy }}
      disabled={disabled || busy}
      onPress={onPress}
      haptic={haptic}
      hitSlop={small ? 4 : undefined}
      testID={testID}
      style={[
        styles.button,
        size,
        { backgroundColor: isDisabled && kind !== 'ghost' ? colors.fill : palette.background },
        palette.border && { borderWidth: 1.5, borderColor: isDisabled ? colors.line : palette.border },
        wide && styles.wide,
        style,
      ]}
    >
      <View style={[styles.content, busy && styles.hidden]}>
        {iconAt === 'start' && iconElement}
        <Text
          variant={small || kind === 'ghost' ? 'label' : 'row'}
          color={text}
          center
          numberOfLines={2}
          style={[styles.label, kind !== 'ghost' && styles.heavy]}
        >
          {label}
        </Text>
        {iconAt === 'end' && iconElement}
      </View>
      {busy && <ActivityIndicator size={20} color={text} style={StyleSheet.absoluteFill} />}
    </PressableScale>
  );
}

/**
 * The button itself doesn't shrink in a row, but its label does: together with the maximum width
 * of the content, this lets a long label wrap to its second line beside the icon. The radius of
 * `small` is half its minimum height, which gives it round ends.
 */
const styles = StyleSheet.create({
  button: { alignItems: 'center', justifyContent: 'center', flexShrink: 0 },
  large: { minHeight: 50, borderRadius: 14, paddingHorizontal: SPACING.lg },
  inCard: { minHeight: 44, borderRadius: 14, paddingHorizontal: 14 },
  small: { minHeight: 36, borderRadius: 18, paddingHorizontal: 14 },
  ghost: { minHeight: 44, borderRadius: 8, paddingHorizontal: SPACING.xs },
  wide: { alignSelf: 'stretch' },
  content: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
  },
  label: { flexShrink: 1 },
  heavy: { fontWeight: '800' },
  hidden: { opacity: 0 },
});
