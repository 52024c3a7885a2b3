import { StyleSheet, View } from 'react-native';
import { Badge } from '../ui/Badge';
import { IconButton, type IconButtonProps } from '../ui/IconButton';

/** Shows a button that opens the route between the events in the user's journey. */
export function JourneyButton({
  pinned,
  ...button
}: Pick<IconButtonProps, 'kind' | 'onPress'> & { pinned: number }) {
  return (
    <View>
      <IconButton {...button} size={44} iconSize={20} icon="map" label="Your journey" />
      <Badge count={pinned} corner style={button.kind === 'plain' && styles.onIcon} />
    </View>
  );
}

// Without a background, place the number on the icon.
const styles = StyleSheet.create({ onIcon: { top: 3, right: 3 } });
