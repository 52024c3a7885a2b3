import { useState } from 'react';
import { useTimeoutRef } from '../core/hooks/useTimeoutRef';

/** Delay after the last touch before the rows are sorted again. */
const TOUCH_IDLE_MS = 2000;

/**
 * Returns sorted rows, but freezes their order while the user touches the list, so that a tap can't hit the
 * wrong row. New rows are added at the end. Spread `touch` on the list's view.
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
    const index = frozenIds?.indexOf(id) ?? -1;
    return index < 0 ? Number.MAX_SAFE_INTEGER : index;
  };
  return {
    rows: frozenIds ? [...sorted].sort((a, b) => frozenIndexOf(a) - frozenIndexOf(b)) : sorted,
    touch: {
      onTouchStart: freezeOrder,
      onTouchEnd: freezeBriefly,
      onTouchCancel: freezeBriefly,
      onFocus: freezeBriefly,
      // Mouse movement also means that a click may follow.
      ...({ onMouseMove: freezeBriefly } as object),
    },
  };
}
