/** A part of the window, from top to bottom. */
export interface VerticalRange {
  from: number;
  to: number;
}

/** A toast of two lines. */
const TOAST_HEIGHT = 56;

/** The first place from `top` on where a toast covers none of the strips that end above `lowest`. */
export function toastPositionOf(strips: VerticalRange[], top: number, lowest: number) {
  const inTheWay = strips.filter(({ to }) => to < lowest).sort((a, b) => a.from - b.from);
  return inTheWay.reduce((at, { from, to }) => (from < at + TOAST_HEIGHT && to > at ? to : at), top);
}
