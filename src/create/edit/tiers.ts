import { isSame } from '../../core/isSame';
import { isPrice, noPrice, plainAmount } from '../../core/money/amount';
import type { RsvpTier } from '../../data/records';

/** A tier while it is typed. */
export interface OpenTier {
  id: string;
  name: string;
  description: string;
  price: string;
  capacity: string;
}

export const newTier = (): OpenTier => ({
  id: `tier_${Date.now()}`,
  name: '',
  description: '',
  price: '',
  capacity: '',
});

const typed = (amount: RsvpTier['price']) => (Number(amount) ? String(amount) : '');

export const openTier = ({ id, name, description, price, capacity }: RsvpTier): OpenTier => ({
  id,
  name: name ?? '',
  description: description ?? '',
  price: typed(price),
  capacity: typed(capacity),
});

/** A tier in which somebody holds a place is closed, and not taken away from them. */
export const withoutTier = (tiers: RsvpTier[], gone: RsvpTier, holders: number) =>
  holders
    ? tiers.map((tier) => (tier === gone ? { ...tier, sold_out: true } : tier))
    : tiers.filter((tier) => tier !== gone);

export const reopened = (tiers: RsvpTier[], closed: RsvpTier) =>
  tiers.map((tier) => (tier === closed ? { ...tier, sold_out: undefined } : tier));

/** Why a typed tier can't be taken as it stands. One in which nothing was typed is none. */
export function tierFault({ name, description, price, capacity }: OpenTier) {
  if (!isPrice(price)) return noPrice(price);
  const isNameless = !name.trim() && !!(description + price + capacity).trim();
  return isNameless ? 'Give the VIP tier a name, or cancel it.' : null;
}

/** The list with the typed tier in its place, or at the end; the same list while the tier has no name, or was only looked at. */
export function withTier(tiers: RsvpTier[], open: OpenTier): RsvpTier[] {
  const { id, name, description, price, capacity } = open;
  const known = tiers.find((tier) => tier.id === id);
  if (!name.trim() || (known && isSame(openTier(known), open))) return tiers;
  const tier: RsvpTier = {
    ...known,
    id,
    name: name.trim(),
    description: description.trim() || null,
    price: Math.max(0, Number.parseFloat(plainAmount(price)) || 0),
    capacity: Math.max(0, Number.parseInt(plainAmount(capacity), 10) || 0),
  };
  return known ? tiers.map((one) => (one === known ? tier : one)) : [...tiers, tier];
}
