import { use, useRef, useState } from 'react';
import { Pressable, StyleSheet, View, type ViewInstance } from 'react-native';
import { GUTTER, SPACING, useRoles } from '../../../theme';
import { Avatar } from '../../../ui/Avatar';
import { Icon } from '../../../ui/Icon';
import { IconButton } from '../../../ui/IconButton';
import type { MessageRow } from '../list/rows';
import { Bubble } from './Bubble';
import { Byline, FACE } from './Byline';
import { BUBBLE_GAP } from './bubbleStyles';
import { SelectionContext, useScene } from './ThreadScene';
import { UnsentLine } from './UnsentLine';

/** A message from edge to edge: who wrote it, its bubble, the button for its menu, its box while messages are chosen. */
export function MessageRowView({ row }: { row: MessageRow }) {
  const { message, writer, isFirst, isLast } = row;
  const { me, isRoom, openMenu } = useScene();
  const selection = use(SelectionContext);
  const [isPointedAt, setPointedAt] = useState(false);
  const column = useRef<ViewInstance>(null);
  const isMine = message.sender_id === me;
  const isChoosing = !!selection && !message.sending;
  const isNamed = !!isRoom && !isMine;
  return (
    <>
      {((isNamed && isFirst) || message.isPinned) && (
        <Byline
          writer={isNamed && isFirst ? writer : undefined}
          isMine={isMine}
          isPinned={message.isPinned}
        />
      )}
      <View
        id={message.id}
        onPointerEnter={({ nativeEvent }) => setPointedAt(nativeEvent.pointerType === 'mouse')}
        onPointerLeave={() => setPointedAt(false)}
        style={[styles.row, isMine && styles.mine]}
      >
        {isNamed && (
          <View aria-hidden style={styles.face}>
            {isLast && <Avatar name={writer?.name} url={writer?.avatar_url} size={FACE} />}
          </View>
        )}
        <View ref={column} style={[styles.column, !!selection && !isMine && styles.aside]}>
          <Bubble row={row} />
          {message.sending === 'failed' && <UnsentLine message={message} />}
        </View>
        {isPointedAt && !selection && !message.sending && (
          <IconButton
            icon="more-horizontal"
            label="Message options"
            size={32}
            iconSize={16}
            onPress={() => openMenu(message, column.current)}
          />
        )}
        {isChoosing && <Choice messageId={message.id} isChosen={selection.has(message.id)} />}
      </View>
    </>
  );
}

/** Lies over the whole row: while messages are chosen, nothing in them opens. */
function Choice({ messageId, isChosen }: { messageId: string; isChosen: boolean }) {
  const roles = useRoles();
  const { toggle } = useScene();
  return (
    <Pressable
      role="checkbox"
      aria-checked={isChosen}
      aria-label="Choose this message"
      onPress={() => toggle(messageId)}
      style={[StyleSheet.absoluteFill, styles.choice, isChosen && { backgroundColor: roles.tint }]}
    >
      <View
        style={[
          styles.box,
          isChosen
            ? { backgroundColor: roles.primary, borderColor: roles.primary }
            : { backgroundColor: roles.background, borderColor: roles.muted },
        ]}
      >
        {isChosen && <Icon name="check" size={14} color="onPrimary" />}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingHorizontal: GUTTER },
  mine: { flexDirection: 'row-reverse' },
  column: { maxWidth: '78%' },
  face: { width: FACE, alignSelf: 'flex-end', marginBottom: BUBBLE_GAP / 2 },
  // Beside the box, without another line break.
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
