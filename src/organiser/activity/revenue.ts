import type { FormatMoney } from '../../core/money/currency';
import type { Event } from '../../data/records';
import { parseTicketPrices } from '../../eventkit/eventText';

const toAmount = (price: unknown) => Math.max(0, Number.parseFloat(String(price)) || 0);

/** Returns the entry price: general, else VIP, else the lowest; 0 if it is free. */
function pricePerHead(price: unknown): number {
  const prices = parseTicketPrices(price);
  if (!prices) return toAmount(price);
  const mainPrice = prices.general || prices.vip;
  if (mainPrice) return toAmount(mainPrice);
  const { other: _, ...namedPrices } = prices;
  const nonZeroPrices = Object.values(namedPrices).map(toAmount).filter(Boolean);
  return nonZeroPrices.length ? Math.min(...nonZeroPrices) : 0;
}

/**
 * Estimates the revenue from guests who are going, with its calculation. Without a price, the cheapest tier
 * counts.
 */
export function expectedRevenueOf(
  { price, rsvp_tiers }: Pick<Event, 'price' | 'rsvp_tiers'>,
  going: number,
  money: FormatMoney,
) {
  const lowestTierPrice = rsvp_tiers?.length
    ? Math.min(...rsvp_tiers.map((tier) => toAmount(tier.price)))
    : 0;
  const entryPrice = pricePerHead(price) || lowestTierPrice;
  return entryPrice
    ? { value: money(going * entryPrice), note: `${going} × ${money(entryPrice)}` }
    : { value: 'Free', note: 'No entry fee' };
}
