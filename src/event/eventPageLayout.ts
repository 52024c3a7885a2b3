import { BUTTON_STRIP_HEIGHT } from '../eventkit/media/viewerLayout';
import { COLUMN_WIDTH, GUTTER, SPACING } from '../theme';

/** Width divided by height. */
export const POSTER_ASPECT_RATIO = 3 / 4;
const PICTURE_PANE_WIDTH = 420;
const TEXT_PANE_WIDTH = 560;
/** Below this width, the text has too little space next to the picture. */
const TWO_PANE_MIN_WIDTH = 820;

/** Below this width, as in a zoomed browser window, the bar has room only for buttons. */
export const PRICE_IN_BAR_MIN_WIDTH = 300;

/**
 * Rounds to an even number. On screens with a pixel ratio of 1.5, other sizes leave a gap behind the page's
 * rounded corners.
 */
const roundToEven = (length: number) => 2 * Math.round(length / 2);

/**
 * Returns the sizes of picture and text, side by side if there is enough width. If a side panel opens, it
 * replaces the picture, and the text keeps its size.
 */
export function eventPageLayout(area: number, height: number, isPoster: boolean, panel = 0) {
  if (area < TWO_PANE_MIN_WIDTH) {
    const width = Math.min(area, COLUMN_WIDTH.feed);
    const pictureHeight = Math.min(300, Math.max(220, 0.72 * width));
    // Posters need more height to be readable, but date and location must stay visible below. In landscape
    // orientation, the text needs space too.
    const availableHeight = isPoster
      ? Math.min(width / POSTER_ASPECT_RATIO, 0.43 * height)
      : Math.min(pictureHeight, 0.45 * height);
    return {
      isTwoPane: false,
      isSingleColumn: false,
      width,
      column: width,
      hero: { width, height: roundToEven(availableHeight) },
    };
  }
  const freeWidth = area - panel;
  const isSingleColumn = freeWidth < TWO_PANE_MIN_WIDTH;
  const width = Math.min(freeWidth, PICTURE_PANE_WIDTH + TEXT_PANE_WIDTH + 3 * SPACING.lg + 2 * GUTTER);
  const picture = Math.min(PICTURE_PANE_WIDTH, Math.round(0.42 * width));
  const availableHeight = height - 2 * SPACING.lg;
  return {
    isTwoPane: true,
    isSingleColumn,
    width,
    column: width - (isSingleColumn ? 0 : picture) - 2 * SPACING.lg - GUTTER,
    hero: {
      width: picture,
      height: isPoster
        ? Math.min(availableHeight, Math.round(picture / POSTER_ASPECT_RATIO) + BUTTON_STRIP_HEIGHT)
        : availableHeight,
    },
  };
}
