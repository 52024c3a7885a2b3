import type { Ref } from 'react';
import { StyleSheet, TextInput, type TextInputInstance, type TextInputProps, View } from 'react-native';
import { MAX_FONT_SCALE, TEXT_STYLES, useColors } from '../theme';
import { Text } from './Text';
import { useWindow } from './useWindow';

const MAX_LINES = 5;
const TEXT_STYLE = { ...TEXT_STYLES.body, lineHeight: 22, paddingHorizontal: 16, paddingVertical: 11 };

type MessageInputProps = Pick<TextInputProps, 'placeholder' | 'editable' | 'maxLength'> & {
  ref?: Ref<TextInputInstance>;
  /** Screen reader label. */
  label: string;
  value: string;
  onChangeText: (text: string) => void;
  /**
   * Called by the send key, and on Enter with a hardware keyboard. Without `onSend`, Enter inserts a line
   * break.
   */
  onSend?: () => void;
  /** Shows a send key on virtual keyboards instead of a line break key. */
  hasSendKey?: boolean;
};

/**
 * A text field for messages and comments that grows with its text. Enter sends, Shift+Enter inserts a line
 * break.
 */
export function MessageInput({
  ref,
  label,
  value,
  placeholder,
  onSend,
  hasSendKey = false,
  ...rest
}: MessageInputProps) {
  const colors = useColors();
  const { isWide } = useWindow();
  return (
    <View style={[styles.field, { backgroundColor: colors.fill }]}>
      {/* An invisible copy of the text sets the height of the field above it. */}
      <Text aria-hidden numberOfLines={MAX_LINES} style={styles.words}>
        {`${value || placeholder || ''}\u200b`}
      </Text>
      <TextInput
        ref={ref}
        multiline
        aria-label={label}
        value={value}
        placeholder={placeholder}
        placeholderTextColor={colors.muted}
        selectionColor={colors.primaryInk}
        maxFontSizeMultiplier={MAX_FONT_SCALE}
        {...(hasSendKey && { enterKeyHint: 'send', submitBehavior: 'submit', onSubmitEditing: onSend })}
        onKeyPress={(event) => {
          const { key, shiftKey, isComposing } = event.nativeEvent as unknown as KeyboardEvent;
          // Virtual keyboards don't report the Shift key. Their send key triggers `onSubmitEditing` instead,
          // and their Enter key always inserts a line break.
          if (!onSend || key !== 'Enter' || shiftKey !== false || isComposing) return;
          if (!hasSendKey && !isWide) return;
          event.preventDefault();
          onSend();
        }}
        {...rest}
        style={[styles.input, { color: colors.text }]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  field: { flex: 1, minWidth: 0, minHeight: 44, borderRadius: 22 },
  words: { ...TEXT_STYLE, opacity: 0 },
  input: { ...TEXT_STYLE, position: 'absolute', inset: 0 },
});
