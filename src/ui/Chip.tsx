/*
 * Renders a small rounded label that becomes a button when it gets an onPress. Both variants share
 * one content fragment and one frame style, so they differ only in the text's colour and
 * underline, and in the pressable wrapper.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useColors } from '../theme';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import { Text } from './Text';

export type ChipProps = {
  label: string;
  icon?: string;
  material?: boolean;
  color?: string;
  /** Makes the chip a link: coloured, underlined text. */
  onPress?: () => void;
  accessibilityLabel?: string;
  style?: StyleProp<ViewStyle>;
};

/** A single fact, such as a date, a place or an age. */
export function Chip({ label, icon, material, color, onPress, accessibilityLabel, style }: ChipProps) {
  const colors = useColors();
  // A given colour goes through `colors.ink` first. The icon takes the result in both variants,
  // the text only in a pressable chip.
  const ink = color ? colors.ink(color) : colors.primaryInk;
  const inside = (
    <>
      {icon && <Icon name={icon} material={material} size={15} color={ink} />}
      <Text
        variant="caption"
        color={onPress ? ink : 'text'}
        numberOfLines={2}
        style={[styles.text, onPress && styles.link]}
      >
        {label}
      </Text>
    </>
  );
  // The caller's style comes last, so it can override the fill and the chip's own sizes.
  const frame = [styles.chip, { backgroundColor: colors.fill }, style];
  if (!onPress) return <View style={frame}>{inside}</View>;
  return (
    <PressableScale
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel ?? label}
      onPress={onPress}
      hitSlop={5}
      style={frame}
    >
      {inside}
    </PressableScale>
  );
}

/**
 * The radius is half the minimum height (17 of 34), which gives a chip of that height fully round
 * ends. Change the two together.
 */
const styles = StyleSheet.create({
  chip: {
    minHeight: 34,
    borderRadius: 17,
    paddingHorizontal: 12,
    paddingVertical: 7,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    maxWidth: '100%',
  },
  text: { fontWeight: '600', flexShrink: 1 },
  link: { textDecorationLine: 'underline' },
});
