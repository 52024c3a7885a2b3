/*
 * Lays out a message across the full width and adds what surrounds the bubble. In rooms that is
 * the writer's name above the first message of a run and the picture beside the last. With a
 * mouse, hovering brings up a menu button; in selection mode an overlay takes its place and turns
 * the whole row into a checkbox. Actions and the selection come from contexts, so only the hover
 * state lives here.
 */
import { use, useRef, useState } from 'react';
import { Pressable, StyleSheet, View, type ViewInstance } from 'react-native';
import { GUTTER, SPACING, useColors } from '../../../theme';
import { Avatar } from '../../../ui/Avatar';
import { Icon } from '../../../ui/Icon';
import { IconButton } from '../../../ui/IconButton';
import type { MessageRow } from '../list/messageRows';
import { BUBBLE_GAP } from './bubbleStyles';
import { MessageBubble } from './MessageBubble';
import { SelectionContext, useThreadContext } from './ThreadContext';
import { UnsentMessageNote } from './UnsentMessageNote';
import { WRITER_PICTURE_SIZE, WriterByline } from './WriterByline';

/** Full-width row of a message: writer, bubble, menu button and selection checkbox. */
export function MessageRowView({ row }: { row: MessageRow }) {
  const { message, writer, isFirst, isLast } = row;
  const { me, isRoom, openMenu } = useThreadContext();
  // Holds the ids of the chosen messages; without a value there is no selection mode.
  const selection = use(SelectionContext);
  const [isHovered, setHovered] = useState(false);
  // The menu button passes this view to openMenu, where a long press passes the bubble.
  const column = useRef<ViewInstance>(null);
  const isMine = message.sender_id === me;
  // Messages that are waiting or failed can't be chosen and get no overlay, so the retry controls
  // of a failed one stay usable.
  const isChoosing = !!selection && !message.sending;
  const isNamed = !!isRoom && !isMine;
  // A pinned message has a byline even outside rooms, but then without a writer. The picture's
  // column is there for each message of others in a room, though only the last one fills it;
  // otherwise the bubbles of a run would not line up. Touch also fires pointer events, hence the
  // check for 'mouse'.
  return (
    <>
      {((isNamed && isFirst) || message.isPinned) && (
        <WriterByline
          writer={isNamed && isFirst ? writer : undefined}
          isMine={isMine}
          isPinned={message.isPinned}
        />
      )}
      <View
        id={message.id}
        onPointerEnter={({ nativeEvent }) => setHovered(nativeEvent.pointerType === 'mouse')}
        onPointerLeave={() => setHovered(false)}
        style={[styles.row, isMine && styles.mine]}
      >
        {isNamed && (
          <View aria-hidden style={styles.face}>
            {isLast && <Avatar name={writer?.name} url={writer?.avatar_url} size={WRITER_PICTURE_SIZE} />}
          </View>
        )}
        <View ref={column} style={[styles.column, !!selection && !isMine && styles.aside]}>
          <MessageBubble row={row} />
          {message.sending === 'failed' && <UnsentMessageNote message={message} />}
        </View>
        {isHovered && !selection && !message.sending && (
          <IconButton
            icon="more-horizontal"
            label="Message options"
            size={32}
            iconSize={16}
            onPress={() => openMenu(message, column.current)}
          />
        )}
        {isChoosing && <SelectionOverlay messageId={message.id} isChosen={selection.has(message.id)} />}
      </View>
    </>
  );
}

/** Covers the row in selection mode, so that nothing inside it is pressable. */
function SelectionOverlay({ messageId, isChosen }: { messageId: string; isChosen: boolean }) {
  // Keeps no state: toggle reports the id, and the changed selection comes back through isChosen.
  const colors = useColors();
  const { toggle } = useThreadContext();
  return (
    <Pressable
      role="checkbox"
      aria-checked={isChosen}
      aria-label="Choose this message"
      onPress={() => toggle(messageId)}
      style={[StyleSheet.absoluteFill, styles.choice, isChosen && { backgroundColor: colors.tint }]}
    >
      <View
        style={[
          styles.box,
          isChosen
            ? { backgroundColor: colors.primary, borderColor: colors.primary }
            : { backgroundColor: colors.background, borderColor: colors.muted },
        ]}
      >
        {isChosen && <Icon name="check" size={14} color="onPrimary" />}
      </View>
    </Pressable>
  );
}

/**
 * The box is 24 wide and starts at the same GUTTER as the row, so the 36 of aside leave 12 beside
 * it. Own messages need no such margin, since row-reverse puts them at the other side.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingHorizontal: GUTTER },
  mine: { flexDirection: 'row-reverse' },
  column: { maxWidth: '78%' },
  face: { width: WRITER_PICTURE_SIZE, alignSelf: 'flex-end', marginBottom: BUBBLE_GAP / 2 },
  // Leaves room for the checkbox without changing the line breaks.
  aside: { marginLeft: 36 },
  choice: { justifyContent: 'center', paddingLeft: GUTTER },
  box: {
    width: 24,
    height: 24,
    borderRadius: 8,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
