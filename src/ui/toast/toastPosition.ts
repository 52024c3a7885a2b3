/** A vertical range of the window. */
export interface VerticalRange {
  from: number;
  to: number;
}

/** Height of a toast with two lines. */
const TOAST_HEIGHT = 56;

/**
 * Returns the first position from `top` downwards where a toast covers none of the ranges. Only ranges that
 * end above `lowest` count.
 */
export function toastPositionOf(strips: VerticalRange[], top: number, lowest: number) {
  const inTheWay = strips.filter(({ to }) => to < lowest).sort((a, b) => a.from - b.from);
  return inTheWay.reduce((at, { from, to }) => (from < at + TOAST_HEIGHT && to > at ? to : at), top);
}
