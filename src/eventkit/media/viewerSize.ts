/** Whole points; never taller than what is given as the most. */
export const viewerHeight = (width: number, ratio: number, most = Number.POSITIVE_INFINITY) =>
  Math.min(Math.round(width / ratio), most);

/** The page that counts as shown at a scroll position given in pages: the one that is in view for the most part. */
export function pageAt(position: number, current: number, count: number) {
  const nearest = Math.min(count - 1, Math.max(0, Math.round(position)));
  return Math.abs(position - nearest) <= 0.4 ? nearest : current;
}

/** What the picture's buttons take: one of them, two side by side, and a strip of their own. */
const ONE = 46;
const TWO = 92;
const TWO_WITH_COUNT = 120;
const ENOUGH_FOR_TWO = 190;
export const FOOT = 44;

/**
 * Where the buttons of a poster find room without covering its last line: beside it, side by side or one above the
 * other, else below it.
 */
export function buttonsAt(width: number, height: number, shape: number): 'row' | 'column' | 'below' {
  const beside = (width - height * shape) / 2;
  const below = (height - width / shape) / 2;
  if (beside >= TWO_WITH_COUNT || below >= FOOT) return 'row';
  if (beside >= ONE && height >= ENOUGH_FOR_TWO) return 'column';
  return beside >= TWO ? 'row' : 'below';
}
