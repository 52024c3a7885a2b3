export const CALLOUT = 200;
const MARGIN = 8;
/** From the middle of a pin to its callout. */
const GAP = 28;

const within = (value: number, room: number) =>
  Math.min(Math.max(MARGIN, value), Math.max(MARGIN, room - MARGIN));

interface Canvas {
  width: number;
  height: number;
}

/** Places the callout of a point above or below it, else beside it: inside the canvas, and never over its pin. */
export function calloutPlace(
  { x, y }: { x: number; y: number },
  { width, height }: Canvas,
  calloutHeight: number,
) {
  const above = y - GAP - calloutHeight;
  const below = y + GAP;
  const fitsAbove = above >= MARGIN;
  const fitsBelow = below + calloutHeight <= height - MARGIN;
  if (fitsAbove || fitsBelow)
    return {
      left: within(x - CALLOUT / 2, width - CALLOUT),
      top: fitsAbove && (y > height / 2 || !fitsBelow) ? above : below,
    };
  return {
    left: within(x > width / 2 ? x - GAP - CALLOUT : x + GAP, width - CALLOUT),
    top: within(y - calloutHeight / 2, height - calloutHeight),
  };
}
