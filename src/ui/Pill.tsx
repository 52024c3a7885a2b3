// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { on, useColors } from '../theme';
import { Icon } from './Icon';
import { PressableScale, type PressableScaleProps } from './PressableScale';
import { Text } from './Text';

export type PillProps = {
  label: string;
  icon?: string;
  material?: boolean;
  /** A category's colour: for the icon, or for the background if selected. */
  color?: string;
  /** Colour of a dot before the label. */
  swatch?: string;
  /** Shows an x: a tap removes the item. */
  removes?: boolean;
  selected?: boolean;
  /** Uses a soft colour if selected, for dates and multiple selection. */
  soft?: boolean;
  /** Draws a selected pill as unselected. */
  quiet?: boolean;
  /** State of a pill that expands other content. */
  expanded?: boolean;
  small?: boolean;
  /** Reduces the horizontal padding, for rows with many pills. */
  dense?: boolean;
  disabled?: boolean;
  onPress?: () => void;
  role?: 'button' | 'radio' | 'checkbox' | 'tab' | 'link';
  accessibilityLabel?: string;
  onLayout?: PressableScaleProps['onLayout'];
  tabIndex?: PressableScaleProps['tabIndex'];
  style?: StyleProp<ViewStyle>;
  testID?: string;
};

export function Pill({
  label,
  icon,
  material,
  color,
  swatch,
  removes,
  selected: selectedProp,
  soft = false,
  quiet = false,
  small = false,
  dense = false,
  expanded,
  disabled,
  onPress,
  role = 'button',
  accessibilityLabel,
  onLayout,
  tabIndex,
  style,
  testID,
}: PillProps) {
  const colors = useColors();
  const isSelected = !!selectedProp;
  const selected = isSelected && !quiet;
  const solid = color ?? colors.primary;
  const text = !selected
    ? colors.text
    : soft
      ? color
        ? colors.softInk(color)
        : colors.primaryInk
      : on(solid);
  const background = !selected ? colors.fill : soft ? colors.soft(solid) : solid;
  const frame = [
    styles.pill,
    small && styles.small,
    dense && styles.dense,
    { backgroundColor: background, borderColor: selected && soft ? colors.tintLine : 'transparent' },
    style,
  ];
  const inside = (
    <>
      {icon && (
        <Icon
          name={icon}
          material={material}
          size={16}
          color={selected || !color ? text : colors.ink(color)}
        />
      )}
      {swatch && <View style={[styles.swatch, { backgroundColor: swatch, borderColor: colors.line }]} />}
      <Text
        variant="label"
        color={disabled && !selected ? 'muted' : text}
        numberOfLines={1}
        style={styles.label}
      >
        {label}
      </Text>
      {removes && <Icon name="x" size={14} color="muted" />}
    </>
  );
  // Without an action, the pill is plain text: not focusable, and touches reach the row behind it.
  if (!onPress && !disabled) return <View style={frame}>{inside}</View>;
  return (
    <PressableScale
      accessibilityRole={role}
      accessibilityLabel={accessibilityLabel ?? (removes ? `Remove ${label}` : label)}
      accessibilityState={
        role === 'radio' || role === 'checkbox'
          ? { checked: isSelected, disabled }
          : { selected: selectedProp, disabled, expanded }
      }
      disabled={disabled}
      haptic="select"
      onPress={onPress}
      onLayout={onLayout}
      tabIndex={tabIndex}
      hitSlop={{ top: small ? 6 : 4, bottom: small ? 6 : 4 }}
      testID={testID}
      style={frame}
    >
      {inside}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  pill: {
    minHeight: 36,
    borderRadius: 18,
    borderWidth: 1,
    paddingHorizontal: 13,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    flexShrink: 0,
    maxWidth: '100%',
  },
  small: { minHeight: 32, borderRadius: 16, paddingHorizontal: 11 },
  dense: { paddingHorizontal: 11 },
  swatch: { width: 12, height: 12, borderRadius: 6, borderWidth: 1 },
  label: { flexShrink: 1 },
});
