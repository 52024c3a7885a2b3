export const RING_REACTION_COUNT = 8;
export const RING_ITEM_SIZE = 44;
const SCREEN_MARGIN = 12;
const MIN_TOP = 70;
const DISTANCE_ABOVE_TOUCH = 78;

/** Returns the position of the ring for a touch, within the window. */
export function reactionRingPosition({ x, y }: { x: number; y: number }, windowWidth: number) {
  const width = Math.min(windowWidth - 2 * SCREEN_MARGIN, RING_REACTION_COUNT * RING_ITEM_SIZE + 16);
  return {
    width,
    left: Math.max(SCREEN_MARGIN, Math.min(x - width / 2, windowWidth - width - SCREEN_MARGIN)),
    top: Math.max(MIN_TOP, y - DISTANCE_ABOVE_TOUCH),
  };
}
