import { groupThousands } from '../../core/text/numbers';

/** Shown for values that aren't measured. A 0 would claim that nothing happened. */
export const NO_VALUE = '—';

/** Formats an amount in rand: "R1,250". */
export const formatRand = (amount: number | null | undefined) =>
  amount ? `R${groupThousands(Math.round(amount))}` : NO_VALUE;

/** Formats a count that the backend doesn't measure yet. Shows 0 as "no value". */
export const formatCountOrDash = (count: number | null | undefined) =>
  count ? groupThousands(count) : NO_VALUE;

/** Clicks per hundred impressions. */
export const clickThroughRate = ({ impressions, clicks }: { impressions: number; clicks: number }) =>
  impressions > 0 ? `${((clicks / impressions) * 100).toFixed(1).replace('100.0', '100')}%` : NO_VALUE;

/** Profit in percent of the amount spent. */
export const returnOnInvestment = (earned: number, spent: number) =>
  spent > 0 ? `${Math.round((earned / spent - 1) * 100)}%` : NO_VALUE;
