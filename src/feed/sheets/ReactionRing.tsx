import { use } from 'react';
import { StyleSheet, View } from 'react-native';
import { haptics } from '../../device/haptics';
import type { CardEvent, CardHandlers } from '../../eventkit/card/props';
import { useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { MotionView } from '../../ui/motion/MotionView';
import { useBackClose } from '../../ui/overlay/backStack';
import { LayerOpenContext } from '../../ui/overlay/LayerOpenContext';
import { LongPressBackdrop } from '../../ui/overlay/LongPressBackdrop';
import { OverlayPortal } from '../../ui/overlay/OverlayPortal';
import { useLayerMotion } from '../../ui/overlay/useLayerMotion';
import { PressableScale } from '../../ui/PressableScale';
import { REACTION_LIST } from '../../ui/reactions';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { RING_ITEM_SIZE, RING_REACTION_COUNT, reactionRingPosition } from './reactionRingPosition';

/** Event and touch position in the window, for the ring of reactions. */
export interface ReactionRingAnchor {
  event: CardEvent;
  x: number;
  y: number;
}

interface ReactionRingProps {
  anchor: ReactionRingAnchor;
  userReaction: string | null;
  onReact: CardHandlers['onReact'];
  /** Opens the sheet with all actions. */
  onMore: (event: CardEvent) => void;
  onClose: () => void;
}

/** Shows reactions around the touch position after a long press. */
export default function ReactionRing(props: ReactionRingProps) {
  useBackClose(true, props.onClose);
  return (
    <OverlayPortal>
      <ReactionRingContent {...props} />
    </OverlayPortal>
  );
}

function ReactionRingContent({ anchor, userReaction, onReact, onMore, onClose }: ReactionRingProps) {
  const colors = useColors();
  const windowSize = useWindow();
  const { backdrop, body } = useLayerMotion(
    'card',
    use(LayerOpenContext),
    windowSize.height,
    windowSize.width,
  );
  return (
    <View style={StyleSheet.absoluteFill}>
      <LongPressBackdrop motion={backdrop} onClose={onClose} />
      <MotionView
        role="dialog"
        aria-label="React"
        style={[
          styles.ring,
          reactionRingPosition(anchor, windowSize.width),
          { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
          body,
        ]}
      >
        {REACTION_LIST.slice(0, RING_REACTION_COUNT).map(({ key, label, emoji }) => {
          const isSelected = key === userReaction;
          return (
            <PressableScale
              key={key}
              accessibilityLabel={label}
              aria-pressed={isSelected}
              haptic=""
              onPress={() => {
                haptics.light();
                onReact(anchor.event.id, key);
                onClose();
              }}
              style={[styles.item, isSelected && { backgroundColor: colors.tint }]}
            >
              <Text aria-hidden style={styles.sign}>
                {emoji}
              </Text>
            </PressableScale>
          );
        })}
        <PressableScale
          accessibilityLabel="More actions"
          onPress={() => onMore(anchor.event)}
          style={[styles.item, { backgroundColor: colors.fill }]}
        >
          <Icon name="more-horizontal" />
        </PressableScale>
      </MotionView>
    </View>
  );
}

const styles = StyleSheet.create({
  ring: {
    position: 'absolute',
    height: 56,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 6,
    borderRadius: 28,
    borderWidth: 1,
  },
  sign: { fontSize: 22, lineHeight: 28 },
  item: {
    width: RING_ITEM_SIZE,
    height: 44,
    flexShrink: 1,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
