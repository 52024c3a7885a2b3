import { useState } from 'react';
import { useTimer } from '../core/hooks/useTimer';

/** So long after the last touch everything keeps its place. */
const REST_MS = 2000;

/**
 * Rows in their order, but none moves while somebody touches the list: a finger on its way would meet the neighbour. What is
 * new meanwhile stands at the end. The list's view takes `touch`.
 */
export function useSteadyOrder<T extends { id: string }>(sorted: readonly T[]) {
  const [kept, setKept] = useState<readonly string[] | null>(null);
  const timer = useTimer();

  const hold = () => {
    clearTimeout(timer.current);
    setKept((now) => now ?? sorted.map(({ id }) => id));
  };
  const rest = () => {
    hold();
    timer.current = setTimeout(() => setKept(null), REST_MS);
  };
  const placeOf = ({ id }: T) => {
    const at = kept?.indexOf(id) ?? -1;
    return at < 0 ? Number.MAX_SAFE_INTEGER : at;
  };
  return {
    rows: kept ? [...sorted].sort((a, b) => placeOf(a) - placeOf(b)) : sorted,
    touch: {
      onTouchStart: hold,
      onTouchEnd: rest,
      onTouchCancel: rest,
      onFocus: rest,
      // A mouse is about to press wherever it moves; phones know none.
      ...({ onMouseMove: rest } as object),
    },
  };
}
