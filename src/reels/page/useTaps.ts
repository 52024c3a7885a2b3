import { useTimer } from '../../core/hooks/useTimer';

const DOUBLE_MS = 300;

/** Tells one tap from two: the first waits until the second can no longer come. */
export function useTaps(onTap: () => void, onDoubleTap: () => void) {
  const waiting = useTimer();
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
