import { useState } from 'react';
import { useTimeoutRef } from '../core/hooks/useTimeoutRef';

/** So long after the last touch everything keeps its place. */
const TOUCH_IDLE_MS = 2000;

/**
 * Rows in their order, but none moves while somebody touches the list: a finger on its way would meet the neighbour. What is
 * new meanwhile stands at the end. The list's view takes `touch`.
 */
export function useStableOrder<T extends { id: string }>(sorted: readonly T[]) {
  const [frozenIds, setFrozenIds] = useState<readonly string[] | null>(null);
  const timer = useTimeoutRef();

  const freezeOrder = () => {
    clearTimeout(timer.current);
    setFrozenIds((now) => now ?? sorted.map(({ id }) => id));
  };
  const freezeBriefly = () => {
    freezeOrder();
    timer.current = setTimeout(() => setFrozenIds(null), TOUCH_IDLE_MS);
  };
  const frozenIndexOf = ({ id }: T) => {
    const at = frozenIds?.indexOf(id) ?? -1;
    return at < 0 ? Number.MAX_SAFE_INTEGER : at;
  };
  return {
    rows: frozenIds ? [...sorted].sort((a, b) => frozenIndexOf(a) - frozenIndexOf(b)) : sorted,
    touch: {
      onTouchStart: freezeOrder,
      onTouchEnd: freezeBriefly,
      onTouchCancel: freezeBriefly,
      onFocus: freezeBriefly,
      // A mouse is about to press wherever it moves; phones know none.
      ...({ onMouseMove: freezeBriefly } as object),
    },
  };
}
