/*
 * Draws the row with which a provider opens or closes for bookings, and below it a hint when being
 * open is not enough to appear in the marketplace. It keeps no state: a press calls the parent,
 * and colours, wording and switch follow from the flags that come back as props. The hint needs an
 * open provider with isSetUp or isListed false. A missing setup goes first, so with both false the
 * user reads about type and price, not about hiding.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { alpha, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { PressableScale } from '../../ui/PressableScale';
import { Switch } from '../../ui/Switch';
import { Text } from '../../ui/Text';

interface Props {
  isOpen: boolean;
  /** The offer has a type and a price. */
  isSetUp: boolean;
  /**
   * The marketplace shows the offer; false in ghost and incognito mode and for users who aren't discoverable.
   */
  isListed: boolean;
  /**
   * True while a change is under way: presses are refused and a spinner takes the place of the
   * switch.
   */
  isBusy: boolean;
  /**
   * Receives no new value; the parent works out the opposite of isOpen itself.
   */
  onToggle: () => void;
}

/** Switches whether the provider takes bookings. */
export function AvailabilitySwitch({ isOpen, isSetUp, isListed, isBusy, onToggle }: Props) {
  const colors = useColors();
  const color = isOpen ? colors.success : colors.danger;
  // The state text and the spinner share this ink, so the row keeps its colour while busy.
  const ink = colors.softInk(color);
  return (
    <View style={styles.whole}>
      <PressableScale
        accessibilityRole="switch"
        accessibilityLabel="Open for business"
        accessibilityState={{ checked: isOpen, disabled: isBusy, busy: isBusy }}
        disabled={isBusy}
        haptic="select"
        scaleTo={0.98}
        onPress={onToggle}
        style={[styles.row, { backgroundColor: colors.soft(color), borderColor: alpha(color, 0.4) }]}
      >
        <View style={styles.text}>
          <Text variant="row" color={ink} style={styles.state}>
            {isOpen ? '● OPEN FOR BUSINESS' : '● OFFLINE'}
          </Text>
          <Text variant="caption">Tap to toggle</Text>
        </View>
        {isBusy ? <ActivityIndicator size={20} color={ink} /> : <Switch value={isOpen} />}
      </PressableScale>
      {isOpen && !(isSetUp && isListed) && (
        <Text variant="caption" role="status">
          {isSetUp
            ? 'You hide from others, so the marketplace doesn’t show your offer.'
            : 'The marketplace shows your offer once you say what you do and what it costs.'}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  whole: { gap: SPACING.sm },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    minHeight: 60,
    borderWidth: 1,
    borderRadius: RADIUS.glass,
    paddingHorizontal: SPACING.md,
    paddingVertical: 10,
  },
  text: { flex: 1, minWidth: 0 },
  state: { fontWeight: '800' },
});
