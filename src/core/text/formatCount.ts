import { shortCount } from './shortCount';

/** Formats a count with a small "k": 999, "1.0k". */
export const formatCount = (value: number | string | null | undefined) =>
  shortCount(Number(value) || 0).replace('K', 'k');
