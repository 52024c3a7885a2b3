/*
 * Draws a location as a small pressable card with a pin and two fixed lines of text. The
 * coordinates aren't displayed; they are only passed on to openLocationInMaps when the card is
 * tapped. A long press is handled by the props from LongPressContext.
 */
import { use } from 'react';
import { StyleSheet, View } from 'react-native';
import { showToast } from '../../../core/toast';
import { openLocationInMaps } from '../../../device/place/openMaps';
import { alpha, ROW_GAP, useColors } from '../../../theme';
import { Icon } from '../../../ui/Icon';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { BUBBLE_INNER_RADIUS, BUBBLE_INSET } from './bubbleStyles';
import { LongPressContext } from './ThreadContext';

/** Text of a location without a description. */
export const SHARED_LOCATION_TEXT = 'Shared location';

interface Props {
  latitude: number;
  longitude: number;
  isMine: boolean;
}

/** A shared location; opens the device's map. */
export function SharedLocation({ latitude, longitude, isMine }: Props) {
  const colors = useColors();
  const longPressProps = use(LongPressContext);
  // One base colour serves the text, the pin and, in weak tints, both backgrounds, so the card
  // fits own and received bubbles alike. The disc's 12% lies on top of the card's 8% and therefore
  // stands out from it.
  const ink = isMine ? colors.onPrimary : colors.text;
  // Waits for the result, since a falsy one is the signal that no map was opened. Only then does
  // the toast appear.
  const open = async () => {
    if (!(await openLocationInMaps(latitude, longitude)))
      showToast('No map could be opened on this device.', 'error');
  };
  return (
    <PressableScale
      {...longPressProps}
      accessibilityLabel="Shared Location. Tap to view"
      scaleTo={0.98}
      onPress={() => void open()}
      style={[styles.place, { backgroundColor: alpha(ink, 0.08) }]}
    >
      <View style={[styles.disc, { backgroundColor: alpha(ink, 0.12) }]}>
        <Icon name="map-pin" size={18} color={ink} />
      </View>
      <View>
        <Text variant="row" color={ink}>
          Shared Location
        </Text>
        <Text variant="caption" color={isMine ? ink : 'muted'}>
          Tap to view
        </Text>
      </View>
    </PressableScale>
  );
}

/**
 * The right padding of 18 overrides the general 10 on that side only.
 */
const styles = StyleSheet.create({
  place: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    margin: BUBBLE_INSET,
    marginBottom: 0,
    padding: 10,
    paddingRight: 18,
    borderRadius: BUBBLE_INNER_RADIUS,
  },
  disc: { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' },
});
