import { type Ref, useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import { MOST, tooLong } from '../../core/text/limits';
import { ROW_GAP, SPACING, TEXT_GROWTH, TYPE, useRoles } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { AttachMenu } from './attach/AttachMenu';
import type { Thread } from './thread';

interface Props {
  ref?: Ref<TextInput>;
  thread: Thread;
  text: string;
  onChange: (text: string) => void;
  onSend: () => void;
}

const LINE = 22;
const MOST_LINES = 5;

/** Where one writes. With a keyboard Enter sends and Shift+Enter breaks the line. */
export function Composer({ ref, thread, text, onChange, onSend }: Props) {
  const roles = useRoles();
  const { wide } = useWindow();
  const [isAttaching, setAttaching] = useState(false);
  const [height, setHeight] = useState(LINE);
  const { request, isLocked } = thread;
  const isClosed = isLocked || request === 'incoming_request';
  const over = tooLong(text, MOST['messages.body']);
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
        <TextInput
          ref={ref}
          multiline
          aria-label="Message"
          value={text}
          editable={!isClosed}
          placeholder={
            isLocked
              ? 'Waiting for them to accept...'
              : request === 'incoming_request'
                ? 'Accept to reply...'
                : 'Message...'
          }
          placeholderTextColor={roles.muted}
          selectionColor={roles.primaryInk}
          maxFontSizeMultiplier={TEXT_GROWTH}
          onChangeText={(next) => {
            if (!next) setHeight(LINE);
            onChange(next);
          }}
          onContentSizeChange={({ nativeEvent }) => setHeight(nativeEvent.contentSize.height)}
          onKeyPress={(event) => {
            const { key, shiftKey, isComposing } = event.nativeEvent as unknown as KeyboardEvent;
            if (!wide || key !== 'Enter' || shiftKey || isComposing) return;
            event.preventDefault();
            if (canSend) onSend();
          }}
          style={[
            styles.field,
            { color: roles.text, backgroundColor: roles.fill },
            { height: Math.min(Math.max(height, LINE), MOST_LINES * LINE) + 22 },
          ]}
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

const styles = StyleSheet.create({
  locked: { opacity: 0.6 },
  long: { paddingHorizontal: SPACING.lg, paddingTop: SPACING.xs },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: SPACING.sm, padding: ROW_GAP },
  field: {
    ...TYPE.body,
    lineHeight: LINE,
    flex: 1,
    minWidth: 0,
    borderRadius: 22,
    paddingHorizontal: 16,
    paddingVertical: 11,
  },
});
