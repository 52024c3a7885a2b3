/** Returns the index of the page that is mostly visible. `position` is the scroll offset in pages. */
export function visiblePageIndex(position: number, current: number, count: number) {
  const nearest = Math.min(count - 1, Math.max(0, Math.round(position)));
  return Math.abs(position - nearest) <= 0.4 ? nearest : current;
}

/** Space that the like and download buttons need next to or below a poster. */
const ONE_BUTTON_WIDTH = 46;
const TWO_BUTTONS_WIDTH = 92;
const TWO_BUTTONS_WITH_COUNT_WIDTH = 120;
const TWO_BUTTONS_HEIGHT = 190;
export const BUTTON_STRIP_HEIGHT = 44;

/**
 * Returns where a poster's buttons fit without covering its text: next to it as a row or column, or below.
 */
export function buttonPlacement(
  width: number,
  height: number,
  aspectRatio: number,
): 'row' | 'column' | 'below' {
  const sideSpace = (width - height * aspectRatio) / 2;
  const bottomSpace = (height - width / aspectRatio) / 2;
  if (sideSpace >= TWO_BUTTONS_WITH_COUNT_WIDTH || bottomSpace >= BUTTON_STRIP_HEIGHT) return 'row';
  if (sideSpace >= ONE_BUTTON_WIDTH && height >= TWO_BUTTONS_HEIGHT) return 'column';
  return sideSpace >= TWO_BUTTONS_WIDTH ? 'row' : 'below';
}
