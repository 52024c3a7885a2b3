/*
 * Shows the input row of a conversation with its send button, an optional attachment menu and a
 * warning when the text is too long. The text belongs to the parent: typing goes out through
 * `onChange` and comes back as `text`. Whether the attachment menu is open is the one state kept
 * here.
 */
import { type ReactNode, type Ref, useState } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { excessLengthText } from '../../core/text/limits';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { MessageInput } from '../../ui/MessageInput';
import { Text } from '../../ui/Text';
import type { Thread } from './thread';

interface Props {
  /**
   * Handed on to the text input, so that the parent can reach it.
   */
  ref?: Ref<TextInputInstance>;
  input: Thread['input'];
  text: string;
  onChange: (text: string) => void;
  /**
   * Gets no text, as the parent already holds it.
   */
  onSend: () => void;
  /** Attachment menu above the input. */
  attachments?: (close: () => void) => ReactNode;
}

export function MessageComposer({ ref, input, text, onChange, onSend, attachments }: Props) {
  const colors = useColors();
  // The menu also needs an open input to show, so closing the input hides it without changing this
  // state.
  const [isAttaching, setAttaching] = useState(false);
  const { isOpen, placeholder, maxLength, reason } = input;
  const excessText = excessLengthText(text, maxLength);
  // Text of nothing but spaces trims to an empty string and can't be sent. The button is disabled
  // by this, but the input's own `onSend` can still fire and therefore checks it again.
  const canSend = !!text.trim() && isOpen && !excessText;
  return (
    <View style={!!reason && styles.locked}>
      {isAttaching && isOpen && attachments?.(() => setAttaching(false))}
      {!!excessText && (
        <Text
          variant="caption"
          color={colors.ink(colors.danger)}
          style={styles.long}
          accessibilityLiveRegion="polite"
        >
          {excessText}
        </Text>
      )}
      <View style={styles.row}>
        {attachments && (
          <IconButton
            icon={isAttaching ? 'x' : 'plus'}
            label={isAttaching ? 'Close the attachments' : 'Attach'}
            disabled={!isOpen}
            onPress={() => setAttaching((now) => !now)}
          />
        )}
        <MessageInput
          ref={ref}
          label="Message"
          value={text}
          editable={isOpen}
          placeholder={placeholder}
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

const styles = StyleSheet.create({
  locked: { opacity: 0.6 },
  long: { paddingHorizontal: SPACING.lg, paddingTop: SPACING.xs },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: SPACING.sm, padding: ROW_GAP },
});
