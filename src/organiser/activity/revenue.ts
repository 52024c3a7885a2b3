import type { Money } from '../../core/money/currency';
import type { Event } from '../../data/records';
import { ticketPrices } from '../../eventkit/eventText';

const amountOf = (price: unknown) => Math.max(0, Number.parseFloat(String(price)) || 0);

/** What one guest pays at the door: the general price of several, else the VIP one, else the lowest; 0 when it is free. */
function pricePerHead(price: unknown): number {
  const prices = ticketPrices(price);
  if (!prices) return amountOf(price);
  const known = prices.general || prices.vip;
  if (known) return amountOf(known);
  const { other: _, ...named } = prices;
  const paid = Object.values(named).map(amountOf).filter(Boolean);
  return paid.length ? Math.min(...paid) : 0;
}

/**
 * What the guests who are going bring in, and how that is reckoned. Without a price of its own, an event costs what its
 * cheapest tier does.
 */
export function revenueOf(
  { price, rsvp_tiers }: Pick<Event, 'price' | 'rsvp_tiers'>,
  going: number,
  money: Money,
) {
  const ofTiers = rsvp_tiers?.length ? Math.min(...rsvp_tiers.map((tier) => amountOf(tier.price))) : 0;
  const each = pricePerHead(price) || ofTiers;
  return each
    ? { value: money(going * each), note: `${going} × ${money(each)}` }
    : { value: 'Free', note: 'No entry fee' };
}
