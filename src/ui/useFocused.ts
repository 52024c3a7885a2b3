import { useState } from 'react';
import type { TextInputProps } from 'react-native';

type Listeners = Pick<TextInputProps, 'onFocus' | 'onBlur'>;

/** Whether the cursor is in a field; whoever uses the field still hears of it. */
export function useFocused({ onFocus, onBlur }: Listeners) {
  const [isFocused, setFocused] = useState(false);
  const listeners: Listeners = {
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
