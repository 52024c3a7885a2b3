import { BUTTON_STRIP_HEIGHT } from '../eventkit/media/viewerLayout';
import { COLUMN_WIDTH, GUTTER, SPACING } from '../theme';

/** Width over height. */
export const POSTER_ASPECT_RATIO = 3 / 4;
const PICTURE_PANE_WIDTH = 420;
const TEXT_PANE_WIDTH = 560;
/** Narrower than this the text would be squeezed beside its picture. */
const TWO_PANE_MIN_WIDTH = 820;

/** A browser's page enlarged by half or more is narrower: its foot has room for what to press alone. */
export const PRICE_IN_BAR_MIN_WIDTH = 300;

/** Screens with one and a half pixels a point would show what lies behind the page's round corners. */
const roundToEven = (length: number) => 2 * Math.round(length / 2);

/**
 * The picture above the text, or beside it where there is room; sizes come from the area, not the window. A panel that
 * opens beside the page takes the picture's room, and the text stays as it is.
 */
export function eventPageLayout(area: number, height: number, isPoster: boolean, panel = 0) {
  if (area < TWO_PANE_MIN_WIDTH) {
    const width = Math.min(area, COLUMN_WIDTH.feed);
    const usual = Math.min(300, Math.max(220, 0.72 * width));
    // A poster is there to be read, and below it when, where and who. On its side a phone's text needs its room too.
    const tall = isPoster
      ? Math.min(width / POSTER_ASPECT_RATIO, 0.43 * height)
      : Math.min(usual, 0.45 * height);
    return {
      isBeside: false,
      isTextAlone: false,
      width,
      column: width,
      hero: { width, height: roundToEven(tall) },
    };
  }
  const free = area - panel;
  const isTextAlone = free < TWO_PANE_MIN_WIDTH;
  const width = Math.min(free, PICTURE_PANE_WIDTH + TEXT_PANE_WIDTH + 3 * SPACING.lg + 2 * GUTTER);
  const picture = Math.min(PICTURE_PANE_WIDTH, Math.round(0.42 * width));
  const tall = height - 2 * SPACING.lg;
  return {
    isBeside: true,
    isTextAlone,
    width,
    column: width - (isTextAlone ? 0 : picture) - 2 * SPACING.lg - GUTTER,
    hero: {
      width: picture,
      height: isPoster
        ? Math.min(tall, Math.round(picture / POSTER_ASPECT_RATIO) + BUTTON_STRIP_HEIGHT)
        : tall,
    },
  };
}
