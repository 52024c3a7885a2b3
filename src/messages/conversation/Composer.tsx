/*
 * Holds the message field with its attach and send buttons, and decides when each may be used. The
 * text belongs to the parent: typing goes up through `onChange`, and sending only calls `onSend`,
 * so clearing the field is the parent's task. The thread decides whether writing is possible at
 * all; the length and blank checks then apply to sending alone.
 */
import { type Ref, useState } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import { MOST, tooLong } from '../../core/text/limits';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { WritingField } from '../../ui/WritingField';
import { AttachMenu } from './attach/AttachMenu';
import type { Thread } from './thread';

interface Props {
  ref?: Ref<TextInput>;
  thread: Thread;
  text: string;
  onChange: (text: string) => void;
  onSend: () => void;
}

/** Where one writes. */
export function Composer({ ref, thread, text, onChange, onSend }: Props) {
  const roles = useRoles();
  // Stays true if the thread closes meanwhile; the menu is hidden by `isClosed` and comes back
  // once the thread opens.
  const [isAttaching, setAttaching] = useState(false);
  const { request, isLocked } = thread;
  // Closed in both directions of a request: while the other side hasn't accepted, and while this
  // user hasn't.
  const isClosed = isLocked || request === 'incoming_request';
  // Doubles as the text of the warning, so anything truthy means too long. The untrimmed text is
  // measured.
  const over = tooLong(text, MOST['messages.body']);
  // Text of spaces alone can't be sent. The field's own `onSend` checks this again, because it
  // doesn't pass through the disabled button.
  const canSend = !!text.trim() && !isClosed && !over;
  return (
    <View style={isLocked && styles.locked}>
      {isAttaching && !isClosed && <AttachMenu thread={thread} onClose={() => setAttaching(false)} />}
      {!!over && (
        <Text
          variant="caption"
          color={roles.ink(roles.danger)}
          style={styles.long}
          accessibilityLiveRegion="polite"
        >
          {over}
        </Text>
      )}
      <View style={styles.row}>
        <IconButton
          icon={isAttaching ? 'x' : 'plus'}
          label={isAttaching ? 'Close the attachments' : 'Attach'}
          disabled={isClosed}
          onPress={() => setAttaching((now) => !now)}
        />
        <WritingField
          ref={ref}
          label="Message"
          value={text}
          editable={!isClosed}
          placeholder={
            isLocked
              ? 'Waiting for them to accept...'
              : request === 'incoming_request'
                ? 'Accept to reply...'
                : 'Message...'
          }
          onChangeText={onChange}
          onSend={() => canSend && onSend()}
        />
        <IconButton
          kind={canSend ? 'solid' : 'fill'}
          icon="send"
          label="Send"
          disabled={!canSend}
          haptic=""
          onPress={onSend}
        />
      </View>
    </View>
  );
}

/**
 * `flex-end` keeps the buttons at the bottom edge when the field is taller than they are.
 */
const styles = StyleSheet.create({
  locked: { opacity: 0.6 },
  long: { paddingHorizontal: SPACING.lg, paddingTop: SPACING.xs },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: SPACING.sm, padding: ROW_GAP },
});
