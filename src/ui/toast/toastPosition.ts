/** A vertical range of the window. */
export interface VerticalRange {
  from: number;
  to: number;
}

/** Height of a toast with two lines. */
const TOAST_HEIGHT = 56;

/**
 * Returns the first position from `top` downwards where a toast covers none of the ranges. Ignores ranges
 * that extend below `lowest`.
 */
export function toastPositionOf(ranges: VerticalRange[], top: number, lowest: number) {
  const obstacles = ranges.filter(({ to }) => to < lowest).sort((a, b) => a.from - b.from);
  return obstacles.reduce(
    (position, { from, to }) => (from < position + TOAST_HEIGHT && to > position ? to : position),
    top,
  );
}
