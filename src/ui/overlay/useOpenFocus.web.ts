import { type RefObject, useState } from 'react';
import type { View } from 'react-native';
import { useLasting } from './resting';

/** Moves the keyboard into a layer that opens, and back to where it was when the layer leaves. */
export function useOpenFocus(view: RefObject<View | null>, open: boolean) {
  const [before] = useState(() => document.activeElement as HTMLElement | null);
  useLasting(open, () => {
    const box = view.current as unknown as HTMLElement | null;
    if (box && !box.contains(document.activeElement)) box.focus({ preventScroll: true });
    return () => {
      // After the shield over the page below is gone.
      setTimeout(() => {
        const lost =
          !document.activeElement ||
          document.activeElement === document.body ||
          box?.contains(document.activeElement);
        if (lost && before?.isConnected) before.focus({ preventScroll: true });
      });
    };
  });
}
