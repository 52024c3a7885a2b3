import { useTimeoutRef } from '../../core/hooks/useTimeoutRef';

const DOUBLE_TAP_MS = 300;

/** Tells one tap from two: the first waits until the second can no longer come. */
export function useSingleOrDoubleTap(onTap: () => void, onDoubleTap: () => void) {
  const doubleTapTimer = useTimeoutRef();
  return () => {
    const isSecond = doubleTapTimer.current !== undefined;
    clearTimeout(doubleTapTimer.current);
    doubleTapTimer.current = undefined;
    if (isSecond) return onDoubleTap();
    doubleTapTimer.current = setTimeout(() => {
      doubleTapTimer.current = undefined;
      onTap();
    }, DOUBLE_TAP_MS);
  };
}
