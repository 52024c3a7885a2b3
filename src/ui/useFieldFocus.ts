import { useState } from 'react';
import type { TextInputProps } from 'react-native';

type FocusListeners = Pick<TextInputProps, 'onFocus' | 'onBlur'>;

/** Whether the cursor is in a field; whoever uses the field still hears of it. */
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
