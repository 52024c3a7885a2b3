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
  /** Stands above the field; screen readers call the field by it. */
  label: string;
  /** Leaves the label to screen readers alone. */
  hideLabel?: boolean;
  hint?: string;
  /** A mark beside the label: what was typed is fine, or not. */
  valid?: boolean;
  /** Draws the field as the one at fault; the message stands above the form's main button. */
  hasError?: boolean;
  icon?: string;
  /** At the right end, inside the field. */
  end?: React.ReactNode;
  /** How many letters are stored. Whoever pastes more loses nothing and is told. */
  most?: number;
  /** Shows how much of `most` is used. */
  counter?: boolean;
  /** Shows what a masked field holds: given where one eye serves several fields. */
  isRevealed?: boolean;
  onRevealedChange?: (shown: boolean) => void;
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
  most,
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
  const lengthError = most ? excessLengthText(value ?? '', most) : '';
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
          // The border grows inwards, so that nothing moves.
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
          // What browsers understand of it.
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
        !!most && (
          <Text variant="small" style={styles.counter}>
            {(value ?? '').length}/{most}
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
