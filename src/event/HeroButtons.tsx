import { StyleSheet, View } from 'react-native';
import { SPACING } from '../theme';
import { IconButton } from '../ui/IconButton';
import type { EventPageProps } from './useEventPage';

export const HERO_BUTTON_SIZE = 44;
/** What stays of the picture, below the status bar, with the way out and the way to others on it. */
export const HERO_BAR_HEIGHT = 56;

interface HeroButtonsProps extends EventPageProps {
  top: number;
  /** On the page's own background, not on a picture. */
  isPlain?: boolean;
  onClose: () => void;
  onChat?: () => void;
}

/** They stay where they are while the picture scrolls away under them. */
export function HeroButtons({ page, top, isPlain, onClose, onChat }: HeroButtonsProps) {
  const kind = isPlain ? 'plain' : 'scrim';
  return (
    <View style={[styles.row, { top: top + (HERO_BAR_HEIGHT - HERO_BUTTON_SIZE) / 2 }]}>
      <IconButton kind={kind} icon="x" label="Close event details" onPress={onClose} />
      <View style={styles.end}>
        {!page.isClosed && (
          <IconButton kind={kind} icon="share-2" label="Share this Yolv" onPress={page.share} />
        )}
        {onChat && <IconButton kind={kind} icon="message-circle" label="Event Chat" onPress={onChat} />}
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
