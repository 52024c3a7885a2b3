import { money } from '../../core/money/currency';
import { ticketPrices } from '../../eventkit/eventText';

/** What one guest pays at the door: the general price of several, else the VIP one; 0 when it is free. */
export function pricePerHead(price: unknown): number {
  const prices = ticketPrices(price);
  const amount = Number.parseFloat(String(prices ? prices.general || prices.vip : price));
  return Math.max(0, amount || 0);
}

/** What the guests who are going bring in, and how that is reckoned. */
export function revenueOf(price: unknown, going: number) {
  const each = pricePerHead(price);
  return each
    ? { value: money(going * each), note: `${going} × ${money(each)}` }
    : { value: 'Free', note: 'No entry fee' };
}
