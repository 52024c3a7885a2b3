import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { GUTTER, ROW_GAP, Z_INDEX } from '../theme';
import { IconButton } from '../ui/IconButton';
import { JourneyButton } from './JourneyButton';

/** Height that the floating buttons take at the bottom of the side column. */
export const FLOATING_BUTTONS_HEIGHT = 20 + 52 + ROW_GAP;

interface FloatingFeedButtonsProps {
  /** True if there is space next to the cards. Otherwise, the buttons are in the feed bar. */
  isVisible: boolean;
  /** True if the buttons are side by side below the side column. */
  isBelowSideColumn: boolean;
  isScrolledFar: boolean;
  pinned: number;
  onScrollToTop: () => void;
  onOpenJourney: () => void;
}

/** Shows the round floating buttons in the bottom right corner of the feed. */
export function FloatingFeedButtons({
  isVisible,
  isBelowSideColumn,
  isScrolledFar,
  pinned,
  onScrollToTop,
  onOpenJourney,
}: FloatingFeedButtonsProps) {
  const { bottom } = useSafeAreaInsets();
  if (!isVisible) return null;
  return (
    <View
      pointerEvents="box-none"
      style={[styles.corner, isBelowSideColumn && styles.row, { bottom: bottom + 20 }]}
    >
      {pinned > 0 && <JourneyButton kind="floating" pinned={pinned} onPress={onOpenJourney} />}
      {isScrolledFar && (
        <IconButton
          kind="floating"
          size={44}
          iconSize={20}
          icon="chevrons-up"
          label="Back to the top"
          onPress={onScrollToTop}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  corner: {
    position: 'absolute',
    right: GUTTER,
    alignItems: 'center',
    gap: ROW_GAP,
    zIndex: Z_INDEX.fab,
  },
  row: { flexDirection: 'row' },
});
