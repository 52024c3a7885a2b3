/*
 * Draws one tinted, full-width row button whose caller supplies the text, icon, colour and action,
 * so the same row serves more than one way of ending an event.
 */
import { ActivityIndicator, StyleSheet } from 'react-native';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface EndEventRowProps {
  icon: string;
  label: string;
  color: string;
  /**
   * Swaps the icon for a spinner and marks the button busy for screen readers, but does not block
   * presses. A caller that wants that while it works must set `disabled` too.
   */
  isBusy: boolean;
  disabled: boolean;
  onPress: () => void;
}

/** Button to cancel or delete an event, less prominent than "Save". */
export function EndEventRow({ icon, label, color, isBusy, disabled, onPress }: EndEventRowProps) {
  const colors = useColors();
  // Icon, spinner and label share this ink, derived from the same colour as the soft background.
  const ink = colors.softInk(color);
  return (
    <PressableScale
      accessibilityLabel={label}
      accessibilityState={{ busy: isBusy, disabled }}
      disabled={disabled}
      scaleTo={0.98}
      onPress={onPress}
      style={[styles.row, { backgroundColor: colors.soft(color) }]}
    >
      {isBusy ? <ActivityIndicator size={18} color={ink} /> : <Icon name={icon} size={18} color={ink} />}
      <Text variant="row" color={ink}>
        {label}
      </Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 50,
    borderRadius: RADIUS.input,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingHorizontal: SPACING.md,
  },
});
