import { COLUMN, GUTTER, ROW_GAP, SIDE_COLUMN_FROM, SPACING } from '../theme';

/** Where the feed's column stands in the room it has. */
export interface FeedSpace {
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
export const BAR = 40;
export const barTop = (inset: number) => (inset ? 0 : SPACING.sm);

export const PILL = 36;
/** Bar, modes and filters, with the air around them. */
const ABOVE_CARDS = BAR + 2 * (SPACING.sm + PILL) + ROW_GAP;

/** What looks out below the first card. */
const LOOKS_OUT = 10;
/** From this width of a card on its picture stands beside the text. */
const LIES_FROM = 600;

/** Whether a floating button finds room beside the cards. */
export const hasRoomBeside = ({ side, left }: FeedSpace) => side !== null || left >= 2 * GUTTER + 52;

/** How the feed divides its room: what the window leaves below the status bar and above the tab bar. */
export function feedSpace(room: { width: number; height: number }, topInset = 0): FeedSpace {
  const hasSide = room.width >= SIDE_COLUMN_FROM;
  const width = Math.min(room.width - 2 * GUTTER, COLUMN.feed);
  const all = hasSide ? width + COLUMN.gap + COLUMN.side : width;
  const left = Math.max(GUTTER, Math.floor((room.width - all) / 2));
  return {
    width,
    left,
    bleed: left === GUTTER ? GUTTER : 0,
    side: hasSide ? left + width + COLUMN.gap : null,
    first:
      width < LIES_FROM
        ? Math.floor(room.height) - barTop(topInset) - ABOVE_CARDS - STRIP_GAP - LOOKS_OUT
        : null,
  };
}

/** Above and below a strip. */
export const STRIP_GAP = 20;
