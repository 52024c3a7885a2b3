// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import { type Ref, useImperativeHandle, useRef } from 'react';
import {
  type StyleProp,
  StyleSheet,
  TextInput,
  type TextInputInstance,
  type TextInputProps,
  View,
  type ViewStyle,
} from 'react-native';
import { MAX_FONT_SCALE, SPACING, TEXT_STYLES, useColors } from '../theme';
import { Icon } from './Icon';
import { IconButton } from './IconButton';
import { useFieldFocus } from './useFieldFocus';

/**
 * The three omitted props are declared anew: the text and its handler become required, and `style`
 * takes view styles because it goes to the surrounding box, not to the input.
 */
export type SearchFieldProps = Omit<TextInputProps, 'style' | 'value' | 'onChangeText'> & {
  ref?: Ref<TextInputInstance>;
  value: string;
  onChangeText: (text: string) => void;
  /** Screen reader label. Default: the placeholder. */
  label?: string;
  /**
   * An icon other than the magnifier takes the accent colour while there is text; the magnifier
   * stays muted.
   */
  icon?: string;
  /** A lower, rounded variant for headers. */
  pill?: boolean;
  style?: StyleProp<ViewStyle>;
};

/**
 * A controlled search input with a clear button. Props in `rest` can override the defaults written
 * before the spread, such as `returnKeyType`, but not the ones after it. The focus handlers are
 * taken out of `rest` because `useFieldFocus` receives them and returns the listeners that the
 * input gets.
 */
export function SearchField({
  ref,
  value,
  onChangeText,
  label,
  icon = 'search',
  pill,
  placeholder = 'Search…',
  onFocus,
  onBlur,
  style,
  ...rest
}: SearchFieldProps) {
  const colors = useColors();
  // The field needs a ref of its own, because the clear button focuses the input even if the
  // caller passes no `ref`.
  const field = useRef<TextInputInstance>(null);
  const { isFocused, listeners } = useFieldFocus({ onFocus, onBlur });
  // Hands the same input instance to the caller. The input is mounted by the time this runs, hence
  // the non-null assertion.
  useImperativeHandle(ref, () => field.current!);
  return (
    <View
      style={[
        styles.box,
        pill && styles.pill,
        { backgroundColor: colors.fill, borderColor: isFocused ? colors.primaryInk : 'transparent' },
        style,
      ]}
    >
      <Icon name={icon} size={18} color={value && icon !== 'search' ? 'primaryInk' : 'muted'} />
      <TextInput
        maxFontSizeMultiplier={MAX_FONT_SCALE}
        placeholderTextColor={colors.muted}
        selectionColor={colors.primaryInk}
        cursorColor={colors.primaryInk}
        autoCapitalize="none"
        autoCorrect={false}
        returnKeyType="search"
        inputMode="search"
        role="searchbox"
        {...rest}
        ref={field}
        value={value}
        onChangeText={onChangeText}
        placeholder={placeholder}
        accessibilityLabel={label ?? placeholder}
        {...listeners}
        style={[styles.input, pill && styles.reach, { color: colors.text }]}
      />
      {!!value && (
        <IconButton
          kind="plain"
          icon="x"
          label="Clear search"
          size={32}
          iconSize={16}
          color={colors.muted}
          haptic=""
          onPress={() => {
            // Clearing the text removes this button, so the focus moves to the input and the user
            // can go on typing.
            onChangeText('');
            field.current?.focus();
          }}
        />
      )}
    </View>
  );
}

/**
 * A pill is 40 high with borders of 1.5, which leaves 37 inside; 3.5 more at the top and bottom
 * makes the input 44 high. The side paddings also count the border: 12.5 + 1.5 = 14 at the left,
 * 4.5 + 1.5 = 6 at the right.
 */
const styles = StyleSheet.create({
  box: {
    minHeight: 48,
    borderRadius: 14,
    borderWidth: 1.5,
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: 12.5,
    paddingRight: 4.5,
  },
  pill: { minHeight: 40, borderRadius: 20 },
  // The negative margin extends the touch area, because the field is lower than 44 px.
  reach: { marginVertical: -3.5 },
  input: {
    ...TEXT_STYLES.body,
    lineHeight: undefined,
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    paddingHorizontal: SPACING.sm + 2,
    paddingVertical: 0,
  },
});
