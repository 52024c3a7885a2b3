import type { FormatMoney } from '../../core/money/currency';

/** What the backend pays out at the least. */
export const MIN_CASHOUT_DIAMONDS = 100;
const RAND_PER_DIAMOND = 0.18;

/** What so many diamonds are worth; the backend has the last word. */
export const diamondValueText = (diamonds: number, money: FormatMoney) =>
  money(Math.round(diamonds * RAND_PER_DIAMOND * 100) / 100);
