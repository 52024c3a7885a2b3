export const CALLOUT_WIDTH = 200;
const EDGE_MARGIN = 8;
/** Distance between the centre of a pin and its callout. */
const PIN_GAP = 28;

const clampToCanvas = (value: number, size: number) =>
  Math.min(Math.max(EDGE_MARGIN, value), Math.max(EDGE_MARGIN, size - EDGE_MARGIN));

interface CanvasSize {
  width: number;
  height: number;
}

/** Places the callout above or below its pin, or else next to it, always inside the canvas. */
export function calloutPosition(
  { x, y }: { x: number; y: number },
  { width, height }: CanvasSize,
  calloutHeight: number,
) {
  const above = y - PIN_GAP - calloutHeight;
  const below = y + PIN_GAP;
  const fitsAbove = above >= EDGE_MARGIN;
  const fitsBelow = below + calloutHeight <= height - EDGE_MARGIN;
  if (fitsAbove || fitsBelow)
    return {
      left: clampToCanvas(x - CALLOUT_WIDTH / 2, width - CALLOUT_WIDTH),
      top: fitsAbove && (y > height / 2 || !fitsBelow) ? above : below,
    };
  return {
    left: clampToCanvas(x > width / 2 ? x - PIN_GAP - CALLOUT_WIDTH : x + PIN_GAP, width - CALLOUT_WIDTH),
    top: clampToCanvas(y - calloutHeight / 2, height - calloutHeight),
  };
}
