/*
 * Opens a menu with reactions and actions beside a message bubble, in an overlay above the screen.
 * The menu's size is calculated from constants before it is drawn, and `menuPositionOf` uses that
 * size to choose a place. Choosing an entry closes the menu and then runs the entry's action.
 */
import { use, useRef } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { RADIUS, useColors } from '../../../theme';
import { ListRow } from '../../../ui/ListRow';
import { MotionView } from '../../../ui/motion/MotionView';
import { useBackClose } from '../../../ui/overlay/backStack';
import { LayerOpenContext } from '../../../ui/overlay/LayerOpenContext';
import { LongPressBackdrop } from '../../../ui/overlay/LongPressBackdrop';
import { OverlayPortal } from '../../../ui/overlay/OverlayPortal';
import { useDialogFocus } from '../../../ui/overlay/useDialogFocus';
import { useLayerMotion } from '../../../ui/overlay/useLayerMotion';
import { useWindow } from '../../../ui/useWindow';
import type { MessageAction } from '../thread';
import { menuPositionOf, type Rect } from './menuPosition';
import { ReactionPicker } from './ReactionPicker';

/**
 * This and the next four constants predict the menu's size, so they must change together with the
 * styles.
 */
const MENU_WIDTH = 320;
const NARROW_MENU_WIDTH = 220;
const ACTION_ROW_HEIGHT = 48;
/**
 * The strip's 44, plus 6 padding, 6 margin and a border of 1.
 */
const REACTIONS_HEIGHT = 57;
/**
 * Padding of 6 and a border of 1, at top and bottom.
 */
const MENU_PADDING = 14;

export interface MessageMenuProps {
  /** Position of the message bubble in the window. */
  bubbleRect: Rect;
  /**
   * Aligns the menu with the bubble's right edge instead of its left, and hides the reactions.
   */
  isMine: boolean;
  /**
   * Titles must differ, because they are the React keys of the rows.
   */
  actions: MessageAction[];
  /** The user's current reaction. */
  reaction?: string | null;
  /** Undefined if the conversation has no reactions. */
  onReact?: (emoji: string) => void;
  onClose: () => void;
}

/** Menu of a message, shown beside its bubble. */
export function MessageMenu(props: MessageMenuProps) {
  useBackClose(true, props.onClose);
  return (
    <OverlayPortal>
      <MenuContent {...props} />
    </OverlayPortal>
  );
}

/**
 * Separate from `MessageMenu` so that its hooks run inside the portal and can read a context
 * provided there.
 */
function MenuContent({ bubbleRect, isMine, actions, reaction, onReact, onClose }: MessageMenuProps) {
  const colors = useColors();
  const windowSize = useWindow();
  const { top, bottom } = useSafeAreaInsets();
  const open = use(LayerOpenContext);
  const { backdrop, body } = useLayerMotion('card', open, windowSize.height, windowSize.width);
  const box = useRef<ViewInstance>(null);
  useDialogFocus(box, open);

  const canReact = !!onReact && !isMine;
  // Two actions give 14 + 2 × 48 = 110, or 167 with reactions. The 24 leaves a margin of 12 on
  // both sides: a window 340 wide gives 316.
  const size = {
    width: canReact ? Math.min(MENU_WIDTH, windowSize.width - 24) : NARROW_MENU_WIDTH,
    height: MENU_PADDING + actions.length * ACTION_ROW_HEIGHT + (canReact ? REACTIONS_HEIGHT : 0),
  };
  // Calculates within the safe area, then adds the top inset back when drawing. With an inset of
  // 50, a bubble at y 300 and 40 high counts as 250; the menu goes to 296 and is drawn at 346,
  // which is 6 below the bubble.
  const position = menuPositionOf(
    { ...bubbleRect, y: bubbleRect.y - top },
    size,
    { width: windowSize.width, height: windowSize.height - top - bottom },
    isMine,
  );
  // Returns a handler and runs nothing itself, which is why the reaction picker calls the result
  // at once.
  const closeAndRun = (act: () => void) => () => {
    onClose();
    act();
  };
  return (
    <View style={StyleSheet.absoluteFill}>
      <LongPressBackdrop motion={backdrop} onClose={onClose} />
      <MotionView
        ref={box}
        role="dialog"
        aria-label="Message options"
        accessibilityViewIsModal
        tabIndex={-1}
        style={[
          styles.menu,
          { width: size.width, left: position.left, top: position.top + top },
          { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
          body,
        ]}
      >
        {canReact && (
          <View style={[styles.reactions, { borderBottomColor: colors.line }]}>
            <ReactionPicker
              value={reaction}
              onSelect={(emoji) => closeAndRun(() => onReact(emoji))()}
              onClose={onClose}
            />
          </View>
        )}
        <View role="menu">
          {actions.map(({ title, icon, isDanger, onPress }) => (
            <ListRow
              key={title}
              role="menuitem"
              chevron={false}
              title={title}
              icon={icon}
              color={isDanger ? colors.ink(colors.danger) : undefined}
              onPress={closeAndRun(onPress)}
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
