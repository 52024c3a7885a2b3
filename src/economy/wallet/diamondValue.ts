import type { FormatMoney } from '../../core/money/currency';

/** The backend rejects smaller payouts. */
export const MIN_CASHOUT_DIAMONDS = 100;
const RAND_PER_DIAMOND = 0.18;

/** Estimated value of diamonds; the backend calculates the payout. */
export const diamondValueText = (diamonds: number, money: FormatMoney) =>
  money(Math.round(diamonds * RAND_PER_DIAMOND * 100) / 100);
