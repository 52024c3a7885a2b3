/** How many reactions the ring offers, and the room of each. */
export const RING = 8;
export const ITEM = 44;
const EDGE = 12;
const HIGHEST = 70;
/** It lies above the finger, not under it. */
const ABOVE = 78;

/** Where the ring lies for a touch in the window: within reach, never beyond an edge. */
export function ringPlace({ x, y }: { x: number; y: number }, windowWidth: number) {
  const width = Math.min(windowWidth - 2 * EDGE, RING * ITEM + 16);
  return {
    width,
    left: Math.max(EDGE, Math.min(x - width / 2, windowWidth - width - EDGE)),
    top: Math.max(HIGHEST, y - ABOVE),
  };
}
