import { useEffect, useRef } from 'react';

const MIS_TAP_MS = 600;
/** The row that last left its list at a tap. */
let lastRemovedRow = { id: '', at: Number.NEGATIVE_INFINITY };

/**
 * For a row that leaves its list at the tap of a button, without a question: the next one moves up under the finger, and a
 * second tap isn't meant for it. One that comes back, as its deed failed, may be pressed at once.
 * `const isMeant = useAim(id); if (!isMeant()) return;`, and `isMeant(false)` for a button whose row stays.
 */
export function useMisTapGuard(id: string) {
  const isPressed = useRef(false);
  useEffect(
    () => () => {
      if (isPressed.current) lastRemovedRow = { id, at: performance.now() };
    },
    [id],
  );
  return (rowLeaves = true) => {
    if (id !== lastRemovedRow.id && performance.now() - lastRemovedRow.at < MIS_TAP_MS) return false;
    isPressed.current = rowLeaves;
    return true;
  };
}
