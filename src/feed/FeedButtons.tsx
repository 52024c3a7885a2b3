/*
 * Floats up to three round buttons above the feed and moves them according to scroll state and
 * window width. The parent supplies both scroll flags and the press handlers; nothing is stored
 * here. Reading shifts only the create button, while the button to the top changes its place when
 * the window has no room beside the cards.
 */
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { hasDoor } from '../shell/doors';
import { COLUMN, GUTTER, ROW_GAP, Z_INDEX } from '../theme';
import { Badge } from '../ui/Badge';
import { IconButton } from '../ui/IconButton';
import { MotionView } from '../ui/motion/MotionView';
import { useGlide } from '../ui/motion/useGlide';
import { useWindow } from '../ui/useWindow';

/**
 * Shift of the create button along the y axis while reading. It stays mounted and glides back to 0
 * afterwards.
 */
const AWAY = 130;
/** What a button takes beside the cards. */
const BESIDE = GUTTER + 60;

interface FeedButtonsProps {
  /** The reader goes down the list: "create" makes room. */
  isReading: boolean;
  isFarDown: boolean;
  /**
   * Shown as the badge's count; at 0 the journey button is left out altogether.
   */
  pinned: number;
  onTop: () => void;
  onJourney: () => void;
  onPost: () => void;
}

/** The round buttons over the feed's lower right corner. */
export function FeedButtons({ isReading, isFarDown, pinned, onTop, onJourney, onPost }: FeedButtonsProps) {
  const { bottom } = useSafeAreaInsets();
  const slide = useGlide(isReading ? AWAY : 0, 'y');
  // The feed column needs BESIDE free on both sides, hence twice. In a narrower window the corner
  // would cover the cards.
  const isOverCards = useWindow().width < COLUMN.feed + 2 * BESIDE;
  // Shared by both containers, so their lower edges line up 20 above the safe area.
  const place = { bottom: bottom + 20 };
  // Built once and placed in exactly one of the two containers below, depending on isOverCards.
  const toTop = isFarDown && (
    <IconButton
      kind="floating"
      size={44}
      iconSize={20}
      icon="chevrons-up"
      label="Back to the top"
      onPress={onTop}
    />
  );
  // The middle container spans the full width. With box-none only the buttons take touches, and
  // the cards around them stay tappable.
  return (
    <>
      {isOverCards && (
        <View pointerEvents="box-none" style={[styles.middle, place]}>
          {toTop}
        </View>
      )}
      <View pointerEvents="box-none" style={[styles.corner, place]}>
        {pinned > 0 && hasDoor('eventMap') && (
          <View>
            <IconButton
              kind="floating"
              size={44}
              iconSize={20}
              icon="map"
              label="Your journey"
              onPress={onJourney}
            />
            <Badge count={pinned} corner />
          </View>
        )}
        {!isOverCards && toTop}
        {hasDoor('postEvent') && (
          <MotionView style={slide}>
            <IconButton
              kind="floating"
              icon="plus"
              label="Create a new event"
              haptic="medium"
              onPress={onPost}
            />
          </MotionView>
        )}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  // In the corner it would lie on the cards' own buttons.
  middle: { position: 'absolute', left: 0, right: 0, alignItems: 'center', zIndex: Z_INDEX.fab },
  corner: {
    position: 'absolute',
    right: GUTTER,
    alignItems: 'center',
    gap: ROW_GAP,
    zIndex: Z_INDEX.fab,
  },
});
