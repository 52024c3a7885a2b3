import { COLUMN, GUTTER, SIDE_COLUMN_FROM } from '../theme';

/** Where the feed's column stands in the room it has. */
export interface FeedSpace {
  /** Of the column, without the gutters. */
  width: number;
  left: number;
  /** How far strips that scroll sideways reach beyond the column: to the screen edge, where that is near. */
  bleed: number;
  /** Where the side column stands; null when there is no room for one. */
  side: number | null;
}

export function feedSpace(room: number): FeedSpace {
  const hasSide = room >= SIDE_COLUMN_FROM;
  const width = Math.min(room - 2 * GUTTER, COLUMN.feed);
  const all = hasSide ? width + COLUMN.gap + COLUMN.side : width;
  const left = Math.max(GUTTER, Math.floor((room - all) / 2));
  return {
    width,
    left,
    bleed: left === GUTTER ? GUTTER : 0,
    side: hasSide ? left + width + COLUMN.gap : null,
  };
}
