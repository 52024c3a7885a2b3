/*
 * Draws a rounded button whose white content and translucent dark fill don't depend on the theme.
 * One row holds an optional icon, a single line of text and an optional chevron. While busy, a
 * spinner takes the icon's place and presses are disabled.
 */
import { ActivityIndicator, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import { Text } from './Text';

interface PicturePillProps {
  icon?: string;
  /**
   * Colours the leading icon only; the label, spinner and chevron stay white.
   */
  iconColor?: string;
  label: string;
  /** Screen reader label, if the visible one isn't enough. */
  accessibilityLabel?: string;
  /** Shows a chevron at the end, for navigation. */
  hasChevron?: boolean;
  /**
   * The spinner appears even without an `icon`, so such a pill's content gets wider while busy.
   */
  busy?: boolean;
  /**
   * Lowers the minimum height from 44 to 36; the hit slop then adds 4 above and below, so the
   * touch height is still 36 + 4 + 4 = 44.
   */
  small?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
}

/** A button on a picture, with the same colours in every theme. */
export function PicturePill({
  icon,
  iconColor = '#ffffff',
  label,
  accessibilityLabel = label,
  hasChevron,
  busy = false,
  small,
  onPress,
  style,
}: PicturePillProps) {
  return (
    <PressableScale
      accessibilityLabel={accessibilityLabel}
      accessibilityState={{ busy, disabled: busy }}
      disabled={busy}
      onPress={onPress}
      hitSlop={small ? { top: 4, bottom: 4 } : undefined}
      style={[styles.pill, small && styles.small, style]}
    >
      {busy ? (
        <ActivityIndicator size={18} color="#ffffff" />
      ) : (
        icon && <Icon name={icon} size={18} color={iconColor} />
      )}
      <Text variant="label" color="#ffffff" numberOfLines={1} style={styles.label}>
        {label}
      </Text>
      {hasChevron && <Icon name="chevron-right" size={16} color="#ffffff" />}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  pill: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 16,
    borderRadius: 22,
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,0.16)',
    backgroundColor: 'rgba(0,0,0,0.5)',
  },
  small: { minHeight: 36, borderRadius: 18 },
  label: { flexShrink: 1 },
});
