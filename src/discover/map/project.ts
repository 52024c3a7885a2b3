export const CALLOUT = 200;
const MARGIN = 8;

/** Where the callout of a point stands: above it in the lower half, else below, and always on the canvas. */
export const calloutPlace = ({ x, y }: { x: number; y: number }, width: number, height: number) => ({
  left: Math.min(Math.max(MARGIN, x - CALLOUT / 2), width - CALLOUT - MARGIN),
  top: y > height / 2 ? y - 170 : y + 28,
});
