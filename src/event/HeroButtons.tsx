import { StyleSheet, View } from 'react-native';
import { SPACING } from '../theme';
import { IconButton } from '../ui/IconButton';
import type { OfPage } from './useEventPage';

export const HERO_BUTTON = 44;
/** What stays of the picture, below the status bar, with the way out and the way to others on it. */
export const HERO_BAR = 56;

interface Props extends OfPage {
  top: number;
  onClose: () => void;
  onChat?: () => void;
}

/** They stay where they are while the picture scrolls away under them. */
export function HeroButtons({ page, top, onClose, onChat }: Props) {
  return (
    <View style={[styles.row, { top: top + (HERO_BAR - HERO_BUTTON) / 2 }]}>
      <IconButton kind="scrim" icon="x" label="Close event details" onPress={onClose} />
      <View style={styles.end}>
        {!page.isClosed && (
          <IconButton kind="scrim" icon="share-2" label="Share this Yolv" onPress={page.share} />
        )}
        {onChat && <IconButton kind="scrim" icon="message-circle" label="Event Chat" onPress={onChat} />}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    position: 'absolute',
    zIndex: 2,
    left: 12,
    right: 12,
    flexDirection: 'row',
    justifyContent: 'space-between',
    alignItems: 'flex-start',
    pointerEvents: 'box-none',
  },
  // One below the other: a poster's words are in its middle.
  end: { gap: SPACING.sm },
});
