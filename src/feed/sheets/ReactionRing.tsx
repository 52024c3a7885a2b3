import { use } from 'react';
import { StyleSheet, View } from 'react-native';
import { haptics } from '../../device/haptics';
import type { CardEvent, CardHandlers } from '../../eventkit/card/props';
import { useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { MotionView } from '../../ui/motion/MotionView';
import { useBackClose } from '../../ui/overlay/backStack';
import { HeldVeil } from '../../ui/overlay/HeldVeil';
import { Layered } from '../../ui/overlay/Layered';
import { LayerOpen } from '../../ui/overlay/LayerOpen';
import { useRise } from '../../ui/overlay/useRise';
import { PressableScale } from '../../ui/PressableScale';
import { REACTION_LIST } from '../../ui/reactions';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { ITEM, RING, ringPlace } from './ringPlace';

/** Where the finger was when the ring of reactions was asked for, in the window. */
export interface RingAnchor {
  event: CardEvent;
  x: number;
  y: number;
}

interface ReactionRingProps {
  anchor: RingAnchor;
  userReaction: string | null;
  onReact: CardHandlers['onReact'];
  /** "More actions". */
  onMore: (event: CardEvent) => void;
  onClose: () => void;
}

/** A few reactions right where the finger rests. */
export default function ReactionRing(props: ReactionRingProps) {
  useBackClose(true, props.onClose);
  return (
    <Layered>
      <Ring {...props} />
    </Layered>
  );
}

function Ring({ anchor, userReaction, onReact, onMore, onClose }: ReactionRingProps) {
  const roles = useRoles();
  const window = useWindow();
  const { veil, body } = useRise('card', use(LayerOpen), window.height, window.width);
  return (
    <View style={StyleSheet.absoluteFill}>
      <HeldVeil motion={veil} onClose={onClose} />
      <MotionView
        role="dialog"
        aria-label="React"
        style={[
          styles.ring,
          ringPlace(anchor, window.width),
          { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
          body,
        ]}
      >
        {REACTION_LIST.slice(0, RING).map(({ key, label, emoji }) => {
          const mine = key === userReaction;
          return (
            <PressableScale
              key={key}
              accessibilityLabel={label}
              aria-pressed={mine}
              haptic=""
              onPress={() => {
                haptics.light();
                onReact(anchor.event.id, key);
                onClose();
              }}
              style={[styles.item, mine && { backgroundColor: roles.tint }]}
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
          style={[styles.item, { backgroundColor: roles.fill }]}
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
    width: ITEM,
    height: 44,
    flexShrink: 1,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
