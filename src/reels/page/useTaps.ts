import { useInsertionEffect, useRef } from 'react';

const DOUBLE_MS = 300;

/** Tells one tap from two: the first waits until the second can no longer come. */
export function useTaps(onTap: () => void, onDoubleTap: () => void) {
  const waiting = useRef<ReturnType<typeof setTimeout> | undefined>(undefined);
  // Hidden behind the app lock, the wait ends all the same.
  useInsertionEffect(() => () => clearTimeout(waiting.current), []);
  return () => {
    const isSecond = waiting.current !== undefined;
    clearTimeout(waiting.current);
    waiting.current = undefined;
    if (isSecond) return onDoubleTap();
    waiting.current = setTimeout(() => {
      waiting.current = undefined;
      onTap();
    }, DOUBLE_MS);
  };
}
