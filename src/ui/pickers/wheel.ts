/** Height of one row; the chosen one stands in the middle of five. */
export const ROW = 52;
export const WHEEL = 5 * ROW;
export const PAD = 2 * ROW;

/** The row that stands in the middle, or nearest to it. */
export const rowAt = (offset: number, rows: number) =>
  Math.max(0, Math.min(rows - 1, Math.round(offset / ROW)));

export const twoDigits = (value: number) => String(value).padStart(2, '0');
