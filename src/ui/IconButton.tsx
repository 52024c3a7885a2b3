// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import { ActivityIndicator, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { on, useColors } from '../theme';
import { Icon } from './Icon';
import { PressableScale, type PressableScaleProps } from './PressableScale';

export type IconButtonProps = {
  ref?: PressableScaleProps['ref'];
  icon: string;
  material?: boolean;
  /** Screen reader label. */
  label: string;
  onPress?: () => void;
  /**
   * Set while the button is transparent and ignores touches. VoiceOver activates buttons by simulated
   * touches, so it needs a separate handler.
   */
  isFaint?: boolean;
  /**
   * - fill: a quiet circle
   * - plain: only the icon
   * - framed: a circle with a border, for "create"
   * - scrim: on a picture
   * - solid: a selected state in its colour
   * - floating: the main action of a list
   */
  kind?: 'fill' | 'plain' | 'framed' | 'scrim' | 'solid' | 'floating';
  /** Visible size. The touch area is at least 44. */
  size?: number;
  iconSize?: number;
  color?: string;
  disabled?: boolean;
  busy?: boolean;
  /** State of a toggle button. */
  selected?: boolean;
  haptic?: PressableScaleProps['haptic'];
  style?: StyleProp<ViewStyle>;
  testID?: string;
};

export function IconButton({
  ref,
  icon,
  material,
  label,
  onPress,
  isFaint,
  kind = 'fill',
  size: customSize,
  iconSize,
  color,
  disabled,
  busy,
  selected,
  haptic,
  style,
  testID,
}: IconButtonProps) {
  const colors = useColors();
  const isFloating = kind === 'floating';
  const size = customSize ?? (isFloating ? 52 : 44);
  const solid = color ?? colors.primary;
  const palettes = {
    fill: { background: colors.fill, ink: color ?? colors.text },
    plain: { background: undefined, ink: color ?? colors.text },
    framed: { background: undefined, ink: color ?? colors.primaryInk },
    scrim: { background: colors.scrimSoft, ink: color ?? '#ffffff' },
    solid: { background: solid, ink: on(solid) },
    floating: { background: solid, ink: on(solid) },
  };
  const { background, ink } = palettes[kind];
  return (
    <PressableScale
      ref={ref}
      accessibilityLabel={label}
      accessibilityState={{ disabled: !!disabled || !!busy, busy, selected }}
      disabled={disabled || busy}
      onPress={onPress}
      onAccessibilityTap={isFaint && !disabled ? onPress : undefined}
      haptic={haptic}
      hitSlop={Math.max(0, (44 - size) / 2)}
      testID={testID}
      style={[
        styles.round,
        { width: size, height: size, borderRadius: size / 2, backgroundColor: background },
        kind === 'framed' && { borderWidth: 1.5, borderColor: colors.tintLine },
        isFloating && [styles.floating, { shadowOpacity: colors.dark ? 0.45 : 0.2 }],
        style,
      ]}
    >
      {busy ? (
        <ActivityIndicator size={20} color={ink} />
      ) : (
        <Icon
          name={icon}
          material={material}
          size={iconSize ?? (isFloating ? 24 : 20)}
          color={disabled ? colors.muted : ink}
        />
      )}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  round: { alignItems: 'center', justifyContent: 'center', flexShrink: 0 },
  floating: { shadowColor: '#000', shadowOffset: { width: 0, height: 8 }, shadowRadius: 20, elevation: 10 },
});
