import { groupThousands } from '../../core/text/numbers';

/** Nothing was counted yet, or nobody counts it: a 0 would say that nobody came. */
export const NO_VALUE = '—';

/** "R1 250": rand as it is stored. */
export const formatRand = (amount: number | null | undefined) =>
  amount ? `R${groupThousands(Math.round(amount))}` : NO_VALUE;

/** A count that something feeds is 0 until somebody comes; any other has no value yet. */
export const formatCount = (count: number | null | undefined) => (count ? groupThousands(count) : NO_VALUE);

/** Out of a hundred who saw it, how many tapped. */
export const clickThroughRate = ({ impressions, clicks }: { impressions: number; clicks: number }) =>
  impressions > 0 ? `${((clicks / impressions) * 100).toFixed(1).replace('100.0', '100')}%` : NO_VALUE;

/** What came in for each rand beyond the rand itself. */
export const returnOnInvestment = (earned: number, spent: number) =>
  spent > 0 ? `${Math.round((earned / spent - 1) * 100)}%` : NO_VALUE;
