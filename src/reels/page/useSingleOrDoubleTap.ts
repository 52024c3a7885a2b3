import { useTimeoutRef } from '../../core/hooks/useTimeoutRef';

const DOUBLE_TAP_MS = 300;

/** Distinguishes single and double taps; a single tap is reported after the double-tap timeout. */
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
