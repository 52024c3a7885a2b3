import { use, useRef } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { RADIUS, useRoles } from '../../../theme';
import { ListRow } from '../../../ui/ListRow';
import { MotionView } from '../../../ui/motion/MotionView';
import { useBackClose } from '../../../ui/overlay/backStack';
import { HeldVeil } from '../../../ui/overlay/HeldVeil';
import { Layered } from '../../../ui/overlay/Layered';
import { LayerOpen } from '../../../ui/overlay/LayerOpen';
import { useOpenFocus } from '../../../ui/overlay/useOpenFocus';
import { useRise } from '../../../ui/overlay/useRise';
import { useWindow } from '../../../ui/useWindow';
import type { MessageAct } from '../thread';
import { type Box, menuPlace } from './menuPlace';
import { ReactionPicker } from './ReactionPicker';

const WIDTH = 320;
const NARROW = 220;
const ROW = 48;
const STRIP = 57;
const AROUND = 14;

export interface MessageMenuProps {
  /** Where the message's bubble stands in the window. */
  at: Box;
  isMine: boolean;
  acts: MessageAct[];
  /** The one that the message carries. */
  reaction?: string | null;
  /** Missing where nobody reacts. */
  onReact?: (emoji: string) => void;
  onClose: () => void;
}

/** What can be done with one message, beside it. */
export function MessageMenu(props: MessageMenuProps) {
  useBackClose(true, props.onClose);
  return (
    <Layered>
      <Menu {...props} />
    </Layered>
  );
}

function Menu({ at, isMine, acts, reaction, onReact, onClose }: MessageMenuProps) {
  const roles = useRoles();
  const window = useWindow();
  const { top, bottom } = useSafeAreaInsets();
  const open = use(LayerOpen);
  const { veil, body } = useRise('card', open, window.height, window.width);
  const box = useRef<ViewInstance>(null);
  useOpenFocus(box, open);

  const canReact = !!onReact && !isMine;
  const size = {
    width: canReact ? Math.min(WIDTH, window.width - 24) : NARROW,
    height: AROUND + acts.length * ROW + (canReact ? STRIP : 0),
  };
  const place = menuPlace(
    { ...at, y: at.y - top },
    size,
    { width: window.width, height: window.height - top - bottom },
    isMine,
  );
  const then = (act: () => void) => () => {
    onClose();
    act();
  };
  return (
    <View style={StyleSheet.absoluteFill}>
      <HeldVeil motion={veil} onClose={onClose} />
      <MotionView
        ref={box}
        role="dialog"
        aria-label="Message options"
        accessibilityViewIsModal
        tabIndex={-1}
        style={[
          styles.menu,
          { width: size.width, left: place.left, top: place.top + top },
          { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
          body,
        ]}
      >
        {canReact && (
          <View style={[styles.reactions, { borderBottomColor: roles.line }]}>
            <ReactionPicker
              chosen={reaction}
              onSelect={(emoji) => then(() => onReact(emoji))()}
              onClose={onClose}
            />
          </View>
        )}
        <View role="menu">
          {acts.map(({ title, icon, isDanger, onPress }) => (
            <ListRow
              key={title}
              role="menuitem"
              chevron={false}
              title={title}
              icon={icon}
              color={isDanger ? roles.ink(roles.danger) : undefined}
              onPress={then(onPress)}
              style={styles.row}
            />
          ))}
        </View>
      </MotionView>
    </View>
  );
}

const styles = StyleSheet.create({
  menu: { position: 'absolute', padding: 6, borderRadius: RADIUS.glass, borderWidth: 1 },
  reactions: { paddingBottom: 6, marginBottom: 6, borderBottomWidth: 1 },
  row: { paddingHorizontal: 10 },
});
