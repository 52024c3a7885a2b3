import { useEffect, useRef } from 'react';

const SLIP_MS = 600;
/** The row that last left its list at a tap. */
let left = { id: '', at: Number.NEGATIVE_INFINITY };

/**
 * For a row that leaves its list at the tap of a button, without a question: the next one moves up under the finger, and a
 * second tap isn't meant for it. One that comes back, as its deed failed, may be pressed at once.
 * `const isMeant = useAim(id); if (!isMeant()) return;`, and `isMeant(false)` for a button whose row stays.
 */
export function useAim(id: string) {
  const isPressed = useRef(false);
  useEffect(
    () => () => {
      if (isPressed.current) left = { id, at: performance.now() };
    },
    [id],
  );
  return (leaves = true) => {
    if (id !== left.id && performance.now() - left.at < SLIP_MS) return false;
    isPressed.current = leaves;
    return true;
  };
}
