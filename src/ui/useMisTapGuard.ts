import { useEffect, useRef } from 'react';

const MIS_TAP_MS = 600;
/** The row that was last removed by a tap. If it returns after an error, it accepts taps immediately. */
let lastRemovedRow = { id: '', at: Number.NEGATIVE_INFINITY };

/**
 * Prevents accidental taps: when a tapped row leaves its list, the next row moves under the finger, and a
 * second tap would hit it.
 *
 * Usage: `const isMeant = useMisTapGuard(id); if (!isMeant()) return;`. Call `isMeant(false)` if the row
 * stays.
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
