import { COLUMN_WIDTH, GUTTER, ROW_GAP, SIDE_COLUMN_MIN_WIDTH, SPACING } from '../theme';

/** Position and size of the feed's columns. */
export interface FeedColumnLayout {
  /** Width of the column without its margins. */
  width: number;
  left: number;
  /** Distance by which horizontal strips extend beyond the column to reach the screen edge. */
  bleed: number;
  /** Left offset of the side column; null if there is no space for it. */
  side: number | null;
  /** Height of the first card; null if pictures are beside the text. */
  first: number | null;
}

/** Height of the feed bar. Without a safe area inset, it has a margin at the top. */
export const FEED_BAR_HEIGHT = 40;
export const feedBarTop = (inset: number) => (inset ? 0 : SPACING.sm);

export const FILTER_PILL_HEIGHT = 36;
/** Total height of the bar, list selection and filters, with their margins. */
const HEADER_HEIGHT = FEED_BAR_HEIGHT + 2 * (SPACING.sm + FILTER_PILL_HEIGHT) + ROW_GAP;

/** Visible height of the row below the first card. */
const NEXT_ROW_PEEK = 10;
/** From this card width on, the picture is beside the text. */
const SIDE_BY_SIDE_CARD_WIDTH = 600;

/** Returns whether there is space for floating buttons next to the cards. */
export const hasRoomForFloatingButtons = ({ side, left }: FeedColumnLayout) =>
  side !== null || left >= 2 * GUTTER + 52;

/** Returns the column layout for the feed's size, measured between status bar and tab bar. */
export function feedColumnLayoutOf(
  feedSize: { width: number; height: number },
  topInset = 0,
): FeedColumnLayout {
  const hasSide = feedSize.width >= SIDE_COLUMN_MIN_WIDTH;
  const width = Math.min(feedSize.width - 2 * GUTTER, COLUMN_WIDTH.feed);
  const contentWidth = hasSide ? width + COLUMN_WIDTH.gap + COLUMN_WIDTH.side : width;
  const left = Math.max(GUTTER, Math.floor((feedSize.width - contentWidth) / 2));
  return {
    width,
    left,
    bleed: left === GUTTER ? GUTTER : 0,
    side: hasSide ? left + width + COLUMN_WIDTH.gap : null,
    first:
      width < SIDE_BY_SIDE_CARD_WIDTH
        ? Math.floor(feedSize.height) - feedBarTop(topInset) - HEADER_HEIGHT - STRIP_GAP - NEXT_ROW_PEEK
        : null,
  };
}

/** Space above and below a strip. */
export const STRIP_GAP = 20;
