import type { Ref } from 'react';
import { StyleSheet, TextInput, type TextInputInstance, type TextInputProps, View } from 'react-native';
import { TEXT_GROWTH, TYPE, useRoles } from '../theme';
import { Text } from './Text';
import { useWindow } from './useWindow';

const MOST_LINES = 5;
const WORDS = { ...TYPE.body, lineHeight: 22, paddingHorizontal: 16, paddingVertical: 11 };

type Props = Pick<TextInputProps, 'placeholder' | 'editable' | 'maxLength'> & {
  ref?: Ref<TextInputInstance>;
  /** What a screen reader calls it. */
  label: string;
  value: string;
  onChangeText: (text: string) => void;
  /** Without it Enter always breaks the line. */
  onSend?: () => void;
  /** On a phone's keyboard too the key at the lower right sends; without it, it breaks the line. */
  sends?: boolean;
};

/** Where one writes to others, as high as its words. With a keyboard Enter sends and Shift+Enter breaks the line. */
export function WritingField({ ref, label, value, placeholder, onSend, sends = false, ...rest }: Props) {
  const roles = useRoles();
  const { wide } = useWindow();
  return (
    <View style={[styles.field, { backgroundColor: roles.fill }]}>
      {/* What is typed lies over these words, which make the room for it. */}
      <Text aria-hidden numberOfLines={MOST_LINES} style={styles.words}>
        {`${value || placeholder || ''}\u200b`}
      </Text>
      <TextInput
        ref={ref}
        multiline
        aria-label={label}
        value={value}
        placeholder={placeholder}
        placeholderTextColor={roles.muted}
        selectionColor={roles.primaryInk}
        maxFontSizeMultiplier={TEXT_GROWTH}
        {...(sends && { enterKeyHint: 'send', submitBehavior: 'submit', onSubmitEditing: onSend })}
        onKeyPress={(event) => {
          const { key, shiftKey, isComposing } = event.nativeEvent as unknown as KeyboardEvent;
          // The key of a phone or tablet tells of no shift key. Where it sends, it comes as a submission; elsewhere the line
          // breaks all the same, and what was sent would stand there again.
          if (!onSend || key !== 'Enter' || shiftKey !== false || isComposing) return;
          if (!sends && !wide) return;
          event.preventDefault();
          onSend();
        }}
        {...rest}
        style={[styles.input, { color: roles.text }]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  field: { flex: 1, minWidth: 0, minHeight: 44, borderRadius: 22 },
  words: { ...WORDS, opacity: 0 },
  input: { ...WORDS, position: 'absolute', inset: 0 },
});
