import type { Money } from '../../core/money/currency';

/** What the backend pays out at the least. */
export const LEAST_CASHOUT = 100;
const RAND = 0.18;

/** What so many diamonds are worth; the backend has the last word. */
export const worthOf = (diamonds: number, money: Money) => money(Math.round(diamonds * RAND * 100) / 100);
