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
import { tooLong } from '../core/text/limits';
import { SPACING, TEXT_GROWTH, TYPE, useRoles } from '../theme';
import { Icon } from './Icon';
import { IconButton } from './IconButton';
import { Text } from './Text';
import { useFocused } from './useFocused';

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
  fault?: boolean;
  icon?: string;
  /** At the right end, inside the field. */
  end?: React.ReactNode;
  /** How many letters are stored. Whoever pastes more loses nothing and is told. */
  most?: number;
  /** Shows how much of `most` is used. */
  counter?: boolean;
  /** Shows what a masked field holds: given where one eye serves several fields. */
  shown?: boolean;
  onShownChange?: (shown: boolean) => void;
  style?: StyleProp<ViewStyle>;
};

export function TextField({
  ref,
  label,
  hideLabel,
  hint,
  valid,
  fault,
  icon,
  end,
  most,
  counter,
  shown: givenShown,
  onShownChange,
  secureTextEntry,
  multiline,
  value,
  editable = true,
  onFocus,
  onBlur,
  style,
  ...rest
}: TextFieldProps) {
  const roles = useRoles();
  const { isFocused: focused, listeners } = useFocused({ onFocus, onBlur });
  const [ownShown, setOwnShown] = useState(false);
  const shown = givenShown ?? ownShown;
  const setShown = givenShown === undefined ? setOwnShown : onShownChange;
  const excess = most ? tooLong(value ?? '', most) : '';
  const isWrong = fault || !!excess;
  const border = isWrong ? roles.danger : focused ? roles.primaryInk : roles.line;
  const thick = isWrong || focused;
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
              color={roles.ink(valid ? roles.success : roles.danger)}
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
            backgroundColor: roles.fill,
            borderColor: border,
            borderWidth: thick ? 1.5 : 1,
            padding: thick ? 0 : 0.5,
          },
        ]}
      >
        {icon && <Icon name={icon} size={18} color="muted" style={styles.icon} />}
        <TextInput
          maxFontSizeMultiplier={TEXT_GROWTH}
          placeholderTextColor={roles.muted}
          selectionColor={roles.primaryInk}
          cursorColor={roles.primaryInk}
          {...rest}
          // What browsers understand of it.
          blurOnSubmit={rest.submitBehavior === 'submit' ? false : rest.blurOnSubmit}
          ref={ref}
          value={value}
          editable={editable}
          multiline={multiline}
          secureTextEntry={secureTextEntry && !shown}
          accessibilityLabel={rest.accessibilityLabel ?? label}
          accessibilityHint={hint}
          aria-invalid={isWrong || undefined}
          {...listeners}
          style={[
            styles.input,
            { color: editable ? roles.text : roles.muted },
            multiline && styles.manyInput,
            !multiline && { lineHeight: undefined },
          ]}
        />
        {secureTextEntry && setShown && (
          <IconButton
            kind="plain"
            icon={shown ? 'eye-off' : 'eye'}
            label={shown ? 'Hide password' : 'Show password'}
            color={roles.muted}
            iconSize={18}
            haptic=""
            onPress={() => setShown(!shown)}
          />
        )}
        {end}
      </View>
      {excess ? (
        <Text variant="small" role="alert" color={roles.ink(roles.danger)} style={styles.counter}>
          {excess}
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
    ...TYPE.body,
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    paddingHorizontal: SPACING.md,
    paddingVertical: 0,
  },
  manyInput: { paddingVertical: 12, textAlignVertical: 'top' },
  counter: { alignSelf: 'flex-end', marginTop: SPACING.xs, fontVariant: ['tabular-nums'] },
});
