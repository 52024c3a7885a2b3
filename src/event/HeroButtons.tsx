import { StyleSheet, View } from 'react-native';
import { SPACING } from '../theme';
import { IconButton } from '../ui/IconButton';
import type { EventPageProps } from './useEventPage';

export const HERO_BUTTON_SIZE = 44;
/** Height of the collapsed picture below the status bar. It contains the close and share buttons. */
export const HERO_BAR_HEIGHT = 56;

interface HeroButtonsProps extends EventPageProps {
  top: number;
  /** True if the buttons are on the page background instead of a picture. */
  hasPlainButtons?: boolean;
  onClose: () => void;
  onChat?: () => void;
}

/** Shows close, share and chat buttons that stay fixed while the picture scrolls. */
export function HeroButtons({ page, top, hasPlainButtons, onClose, onChat }: HeroButtonsProps) {
  const kind = hasPlainButtons ? 'plain' : 'scrim';
  return (
    <View style={[styles.row, { top: top + (HERO_BAR_HEIGHT - HERO_BUTTON_SIZE) / 2 }]}>
      <IconButton kind={kind} icon="x" label="Close event details" onPress={onClose} />
      <View style={hasPlainButtons ? styles.endOfBar : styles.end}>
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
  // Stack the buttons: the text of a poster is in its middle.
  end: { gap: SPACING.sm },
  endOfBar: { flexDirection: 'row-reverse' },
});
