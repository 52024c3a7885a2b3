import { StyleSheet, View } from 'react-native';
import { Badge } from '../ui/Badge';
import { IconButton, type IconButtonProps } from '../ui/IconButton';

/** The way between the events that the viewer has pinned. */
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

// Without a ground of its own, the icon is all that the number can stand on.
const styles = StyleSheet.create({ onIcon: { top: 3, right: 3 } });
