import { useState } from 'react';
import type { TextInputProps } from 'react-native';

type FocusListeners = Pick<TextInputProps, 'onFocus' | 'onBlur'>;

/** Returns whether a field has the focus, and listeners that also call the given ones. */
export function useFieldFocus({ onFocus, onBlur }: FocusListeners) {
  const [isFocused, setFocused] = useState(false);
  const listeners: FocusListeners = {
    onFocus(event) {
      setFocused(true);
      onFocus?.(event);
    },
    onBlur(event) {
      setFocused(false);
      onBlur?.(event);
    },
  };
  return { isFocused, listeners };
}
