import { useInsertionEffect, useRef } from 'react';

/**
 * Holds the id of a timeout and clears it on unmount. The timeout continues while the app lock hides the
 * component.
 */
export function useTimeoutRef() {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useInsertionEffect(() => () => clearTimeout(timer.current), []);
  return timer;
}
