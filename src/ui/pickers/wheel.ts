/** Height of a row. Five rows are visible, and the middle one is selected. */
export const WHEEL_ROW_HEIGHT = 52;
export const WHEEL_HEIGHT = 5 * WHEEL_ROW_HEIGHT;
export const WHEEL_PADDING = 2 * WHEEL_ROW_HEIGHT;

/** Returns the index of the row closest to the middle. */
export const wheelRowAt = (offset: number, rows: number) =>
  Math.max(0, Math.min(rows - 1, Math.round(offset / WHEEL_ROW_HEIGHT)));

export const twoDigits = (value: number) => String(value).padStart(2, '0');
