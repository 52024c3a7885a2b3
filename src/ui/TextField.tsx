import { type Ref, useState } from 'react';
import {
  type StyleProp,
  StyleSheet,
  TextInput,
  type TextInputInstance,
  type TextInputProps,
  View,
  type ViewStyle,
} from 'react-native';
import { excessLengthText } from '../core/text/limits';
import { MAX_FONT_SCALE, SPACING, TEXT_STYLES, useColors } from '../theme';
import { Icon } from './Icon';
import { IconButton } from './IconButton';
import { Text } from './Text';
import { useFieldFocus } from './useFieldFocus';

export type TextFieldProps = Omit<TextInputProps, 'style'> & {
  ref?: Ref<TextInputInstance>;
  /** Label above the field, also used by screen readers. */
  label: string;
  /** Hides the label visually; screen readers still read it. */
  hideLabel?: boolean;
  hint?: string;
  /** Shows whether the input is valid, as an icon next to the label. */
  valid?: boolean;
  /** Marks the field as invalid. The message is shown above the form's main button. */
  hasError?: boolean;
  icon?: string;
  /** Content at the right end, inside the field. */
  end?: React.ReactNode;
  /**
   * Maximum number of characters. Longer text isn't truncated, so that pasted text isn't lost; the field
   * shows an error.
   */
  characterLimit?: number;
  /** Shows the number of characters. */
  counter?: boolean;
  /** Reveals a masked field. Set it if one button reveals several fields. */
  isRevealed?: boolean;
  onRevealedChange?: (isRevealed: boolean) => void;
  style?: StyleProp<ViewStyle>;
};

export function TextField({
  ref,
  label,
  hideLabel,
  hint,
  valid,
  hasError,
  icon,
  end,
  characterLimit,
  counter,
  isRevealed: isRevealedProp,
  onRevealedChange,
  secureTextEntry,
  multiline,
  value,
  editable = true,
  onFocus,
  onBlur,
  style,
  ...rest
}: TextFieldProps) {
  const colors = useColors();
  const { isFocused: focused, listeners } = useFieldFocus({ onFocus, onBlur });
  const [isRevealedState, setRevealedState] = useState(false);
  const isRevealed = isRevealedProp ?? isRevealedState;
  const setRevealed = isRevealedProp === undefined ? setRevealedState : onRevealedChange;
  const lengthError = characterLimit ? excessLengthText(value ?? '', characterLimit) : '';
  const isWrong = hasError || !!lengthError;
  const border = isWrong ? colors.danger : focused ? colors.primaryInk : colors.line;
  const hasThickBorder = isWrong || focused;
  return (
    <View style={style}>
      {!hideLabel && (
        <View style={styles.top}>
          <Text variant="over" aria-hidden>
            {label}
          </Text>
          {valid !== undefined && (
            <Icon
              name={valid ? 'check-circle' : 'alert-triangle'}
              size={14}
              color={colors.ink(valid ? colors.success : colors.danger)}
            />
          )}
        </View>
      )}
      {!!hint && (
        <Text variant="caption" style={styles.hint}>
          {hint}
        </Text>
      )}
      <View
        style={[
          styles.box,
          multiline && styles.many,
          // A thicker border reduces the padding, so that the layout doesn't shift.
          {
            backgroundColor: colors.fill,
            borderColor: border,
            borderWidth: hasThickBorder ? 1.5 : 1,
            padding: hasThickBorder ? 0 : 0.5,
          },
        ]}
      >
        {icon && <Icon name={icon} size={18} color="muted" style={styles.icon} />}
        <TextInput
          maxFontSizeMultiplier={MAX_FONT_SCALE}
          placeholderTextColor={colors.muted}
          selectionColor={colors.primaryInk}
          cursorColor={colors.primaryInk}
          {...rest}
          // React Native Web supports only `blurOnSubmit`, not `submitBehavior`.
          blurOnSubmit={rest.submitBehavior === 'submit' ? false : rest.blurOnSubmit}
          ref={ref}
          value={value}
          editable={editable}
          multiline={multiline}
          secureTextEntry={secureTextEntry && !isRevealed}
          accessibilityLabel={rest.accessibilityLabel ?? label}
          accessibilityHint={hint}
          aria-invalid={isWrong || undefined}
          {...listeners}
          style={[
            styles.input,
            { color: editable ? colors.text : colors.muted },
            multiline && styles.manyInput,
            !multiline && { lineHeight: undefined },
          ]}
        />
        {secureTextEntry && setRevealed && (
          <IconButton
            kind="plain"
            icon={isRevealed ? 'eye-off' : 'eye'}
            label={isRevealed ? 'Hide password' : 'Show password'}
            color={colors.muted}
            iconSize={18}
            haptic=""
            onPress={() => setRevealed(!isRevealed)}
          />
        )}
        {end}
      </View>
      {lengthError ? (
        <Text variant="small" role="alert" color={colors.ink(colors.danger)} style={styles.counter}>
          {lengthError}
        </Text>
      ) : (
        counter &&
        !!characterLimit && (
          <Text variant="small" style={styles.counter}>
            {(value ?? '').length}/{characterLimit}
          </Text>
        )
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  top: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, minHeight: 14, marginBottom: 6 },
  hint: { marginBottom: 6 },
  box: { minHeight: 48, borderRadius: 14, flexDirection: 'row', alignItems: 'center' },
  many: { minHeight: 92, alignItems: 'stretch' },
  icon: { marginLeft: SPACING.md, alignSelf: 'center' },
  input: {
    ...TEXT_STYLES.body,
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    paddingHorizontal: SPACING.md,
    paddingVertical: 0,
  },
  manyInput: { paddingVertical: 12, textAlignVertical: 'top' },
  counter: { alignSelf: 'flex-end', marginTop: SPACING.xs, fontVariant: ['tabular-nums'] },
});
