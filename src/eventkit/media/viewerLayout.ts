/** The page that counts as shown at a scroll position given in pages: the one that is in view for the most part. */
export function visiblePageIndex(position: number, current: number, count: number) {
  const nearest = Math.min(count - 1, Math.max(0, Math.round(position)));
  return Math.abs(position - nearest) <= 0.4 ? nearest : current;
}

/** What the picture's buttons take: one of them, two side by side, and a strip of their own. */
const ONE_BUTTON_WIDTH = 46;
const TWO_BUTTONS_WIDTH = 92;
const TWO_BUTTONS_WITH_COUNT_WIDTH = 120;
const TWO_BUTTONS_HEIGHT = 190;
export const BUTTON_STRIP_HEIGHT = 44;

/**
 * Where the buttons of a poster find room without covering its last line: beside it, side by side or one above the
 * other, else below it.
 */
export function buttonPlacement(width: number, height: number, shape: number): 'row' | 'column' | 'below' {
  const sideSpace = (width - height * shape) / 2;
  const bottomSpace = (height - width / shape) / 2;
  if (sideSpace >= TWO_BUTTONS_WITH_COUNT_WIDTH || bottomSpace >= BUTTON_STRIP_HEIGHT) return 'row';
  if (sideSpace >= ONE_BUTTON_WIDTH && height >= TWO_BUTTONS_HEIGHT) return 'column';
  return sideSpace >= TWO_BUTTONS_WIDTH ? 'row' : 'below';
}
