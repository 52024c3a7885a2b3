import type { Ref } from 'react';
import { StyleSheet, TextInput, type TextInputInstance, type TextInputProps, View } from 'react-native';
import { MAX_FONT_SCALE, TEXT_STYLES, useColors } from '../theme';
import { Text } from './Text';
import { useWindow } from './useWindow';

const MAX_LINES = 5;
const TEXT_STYLE = { ...TEXT_STYLES.body, lineHeight: 22, paddingHorizontal: 16, paddingVertical: 11 };

type MessageInputProps = Pick<TextInputProps, 'placeholder' | 'editable' | 'maxLength'> & {
  ref?: Ref<TextInputInstance>;
  /** What a screen reader calls it. */
  label: string;
  value: string;
  onChangeText: (text: string) => void;
  /** Without it Enter always breaks the line. */
  onSend?: () => void;
  /** On a phone's keyboard too the key at the lower right sends; without it, it breaks the line. */
  hasSendKey?: boolean;
};

/** Where one writes to others, as high as its words. With a keyboard Enter sends and Shift+Enter breaks the line. */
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
  const { wide } = useWindow();
  return (
    <View style={[styles.field, { backgroundColor: colors.fill }]}>
      {/* What is typed lies over these words, which make the room for it. */}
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
          // The key of a phone or tablet tells of no shift key. Where it sends, it comes as a submission; elsewhere the line
          // breaks all the same, and what was sent would stand there again.
          if (!onSend || key !== 'Enter' || shiftKey !== false || isComposing) return;
          if (!hasSendKey && !wide) return;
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
