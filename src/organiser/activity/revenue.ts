import { money } from '../../core/money/currency';
import { ticketPrices } from '../../eventkit/eventText';

const amountOf = (price: unknown) => Math.max(0, Number.parseFloat(String(price)) || 0);

/** What one guest pays at the door: the general price of several, else the VIP one, else the lowest; 0 when it is free. */
export function pricePerHead(price: unknown): number {
  const prices = ticketPrices(price);
  if (!prices) return amountOf(price);
  const known = prices.general || prices.vip;
  if (known) return amountOf(known);
  const { other: _, ...named } = prices;
  const paid = Object.values(named).map(amountOf).filter(Boolean);
  return paid.length ? Math.min(...paid) : 0;
}

/** What the guests who are going bring in, and how that is reckoned. */
export function revenueOf(price: unknown, going: number) {
  const each = pricePerHead(price);
  return each
    ? { value: money(going * each), note: `${going} × ${money(each)}` }
    : { value: 'Free', note: 'No entry fee' };
}
