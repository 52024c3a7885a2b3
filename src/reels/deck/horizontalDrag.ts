export const isHorizontalDrag = ({ dx, dy }: { dx: number; dy: number }) =>
  Math.abs(dx) > 30 && Math.abs(dx) > 2 * Math.abs(dy);

/** Returns the direction of a finished horizontal drag: 1 right, -1 left, 0 none. */
export function horizontalStepOf({ dx, dy, vx }: { dx: number; dy: number; vx: number }) {
  if (Math.abs(dx) < Math.abs(dy) || (Math.abs(dx) < 60 && Math.abs(vx) < 0.3)) return 0;
  return dx > 0 ? 1 : -1;
}
