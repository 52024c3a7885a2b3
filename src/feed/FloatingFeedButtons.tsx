import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { GUTTER, ROW_GAP, Z_INDEX } from '../theme';
import { IconButton } from '../ui/IconButton';
import { JourneyButton } from './JourneyButton';

/** What the buttons take of the side column's foot. */
export const FLOATING_BUTTONS_HEIGHT = 20 + 52 + ROW_GAP;

interface FloatingFeedButtonsProps {
  /** There is room beside the cards. Over them nothing floats: the bar has it all. */
  isBeside: boolean;
  /** They stand side by side under the side column. */
  isUnderColumn: boolean;
  isFarDown: boolean;
  pinned: number;
  onTop: () => void;
  onJourney: () => void;
}

/** The round buttons in the feed's lower right corner. */
export function FloatingFeedButtons({
  isBeside,
  isUnderColumn,
  isFarDown,
  pinned,
  onTop,
  onJourney,
}: FloatingFeedButtonsProps) {
  const { bottom } = useSafeAreaInsets();
  if (!isBeside) return null;
  return (
    <View
      pointerEvents="box-none"
      style={[styles.corner, isUnderColumn && styles.row, { bottom: bottom + 20 }]}
    >
      {pinned > 0 && <JourneyButton kind="floating" pinned={pinned} onPress={onJourney} />}
      {isFarDown && (
        <IconButton
          kind="floating"
          size={44}
          iconSize={20}
          icon="chevrons-up"
          label="Back to the top"
          onPress={onTop}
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
