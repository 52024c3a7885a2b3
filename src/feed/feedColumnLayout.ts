import { COLUMN_WIDTH, GUTTER, ROW_GAP, SIDE_COLUMN_MIN_WIDTH, SPACING } from '../theme';

/** Where the feed's column stands in the room it has. */
export interface FeedColumnLayout {
  /** Of the column, without the gutters. */
  width: number;
  left: number;
  /** How far strips that scroll sideways reach beyond the column: to the screen edge, where that is near. */
  bleed: number;
  /** Where the side column stands; null when there is no room for one. */
  side: number | null;
  /** What the first card takes, so that it stands whole; null where cards lie. */
  first: number | null;
}

/** The bar over the list; where no notch keeps it from the upper edge, it keeps some air itself. */
export const FEED_BAR_HEIGHT = 40;
export const feedBarTop = (inset: number) => (inset ? 0 : SPACING.sm);

export const FILTER_PILL_HEIGHT = 36;
/** Bar, modes and filters, with the air around them. */
const HEADER_HEIGHT = FEED_BAR_HEIGHT + 2 * (SPACING.sm + FILTER_PILL_HEIGHT) + ROW_GAP;

/** What looks out below the first card. */
const NEXT_ROW_PEEK = 10;
/** From this width of a card on its picture stands beside the text. */
const SIDE_BY_SIDE_CARD_WIDTH = 600;

/** Whether a floating button finds room beside the cards. */
export const hasRoomForFloatingButtons = ({ side, left }: FeedColumnLayout) =>
  side !== null || left >= 2 * GUTTER + 52;

/** How the feed divides its room: what the window leaves below the status bar and above the tab bar. */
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

/** Above and below a strip. */
export const STRIP_GAP = 20;
