import type { ReactNode } from 'react';
import { ActivityIndicator, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { alpha, SPACING, useColors } from '../theme';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import { Text } from './Text';

export type ChoiceTileProps = {
  icon: string;
  label: string;
  onPress?: () => void;
  /** Selected or done: a soft background and a border in the tile's colour. */
  selected?: boolean;
  /** Fills the tile with its colour, for the main action of a row. */
  solid?: boolean;
  color?: string;
  busy?: boolean;
  disabled?: boolean;
  /** "radio" for one of several options, "button" for an action. */
  role?: 'radio' | 'button';
  accessibilityLabel?: string;
  /** Drawn over the tile, for example a burst of sparks. */
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
};

/** For three tiles in a wrapping row: equal widths, unless a label needs more. */
export const THIRD_WIDTH_STYLE = { flexBasis: 'auto', minWidth: '30%' } as const;

/** An icon above a label. Several tiles share a row. */
export function ChoiceTile({
  icon,
  label,
  onPress,
  selected,
  solid = false,
  color,
  busy = false,
  disabled = false,
  role = 'button',
  accessibilityLabel,
  children,
  style,
}: ChoiceTileProps) {
  const colors = useColors();
  const tileColor = color ?? colors.primary;
  const isOff = disabled && !selected;
  const ink = isOff
    ? colors.muted
    : solid
      ? colors.on(tileColor)
      : selected
        ? colors.softInk(tileColor)
        : colors.text;
  const background = solid && !isOff ? tileColor : selected ? colors.soft(tileColor) : colors.fill;
  return (
    <PressableScale
      accessibilityRole={role}
      accessibilityLabel={accessibilityLabel ?? label}
      accessibilityState={{
        disabled: disabled || busy,
        busy,
        ...(role === 'radio' ? { checked: !!selected } : { selected }),
      }}
      disabled={disabled || busy}
      haptic="select"
      onPress={onPress}
      style={[
        styles.tile,
        {
          backgroundColor: background,
          borderColor: selected && !solid ? alpha(tileColor, 0.9) : 'transparent',
        },
        style,
      ]}
    >
      <View style={styles.icon}>
        {busy ? <ActivityIndicator size={20} color={ink} /> : <Icon name={icon} size={22} color={ink} />}
      </View>
      <Text variant="label" color={ink} center numberOfLines={2} style={styles.label}>
        {label}
      </Text>
      {children}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  tile: {
    flex: 1,
    minWidth: 0,
    minHeight: 64,
    borderRadius: 14,
    borderWidth: 2,
    paddingVertical: SPACING.sm,
    paddingHorizontal: SPACING.xs,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.xs,
  },
  icon: { height: 22, justifyContent: 'center' },
  label: { letterSpacing: 0 },
});
