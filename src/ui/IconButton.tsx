// Renders rarely or is a leaf: compiled memoisation would only add code to the first download.
'use no memo';

import { ActivityIndicator, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { on, useRoles } from '../theme';
import { Icon } from './Icon';
import { PressableScale, type PressableScaleProps } from './PressableScale';

export type IconButtonProps = {
  ref?: PressableScaleProps['ref'];
  icon: string;
  material?: boolean;
  /** What it does, for screen readers. */
  label: string;
  onPress?: () => void;
  /** Lets fingers through. VoiceOver taps as a finger does, unless the button itself hears it. */
  isFaint?: boolean;
  /**
   * fill: quiet circle. plain: the icon alone. framed: circle with a border, for "create".
   * scrim: on a picture. solid: a chosen state in its colour. floating: the round main action of a list.
   */
  kind?: 'fill' | 'plain' | 'framed' | 'scrim' | 'solid' | 'floating';
  /** Drawn size; the touch area is never below 44. */
  size?: number;
  iconSize?: number;
  color?: string;
  disabled?: boolean;
  busy?: boolean;
  /** For a button that switches something on and off. */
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
  size: given,
  iconSize,
  color,
  disabled,
  busy,
  selected,
  haptic,
  style,
  testID,
}: IconButtonProps) {
  const roles = useRoles();
  const isFloating = kind === 'floating';
  const size = given ?? (isFloating ? 52 : 44);
  const solid = color ?? roles.primary;
  const looks = {
    fill: { ground: roles.fill, ink: color ?? roles.text },
    plain: { ground: undefined, ink: color ?? roles.text },
    framed: { ground: undefined, ink: color ?? roles.primaryInk },
    scrim: { ground: roles.scrimSoft, ink: color ?? '#ffffff' },
    solid: { ground: solid, ink: on(solid) },
    floating: { ground: solid, ink: on(solid) },
  };
  const { ground, ink } = looks[kind];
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
        { width: size, height: size, borderRadius: size / 2, backgroundColor: ground },
        kind === 'framed' && { borderWidth: 1.5, borderColor: roles.tintLine },
        isFloating && [styles.floating, { shadowOpacity: roles.dark ? 0.45 : 0.2 }],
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
          color={disabled ? roles.muted : ink}
        />
      )}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  round: { alignItems: 'center', justifyContent: 'center', flexShrink: 0 },
  floating: { shadowColor: '#000', shadowOffset: { width: 0, height: 8 }, shadowRadius: 20, elevation: 10 },
});
