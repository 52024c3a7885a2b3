import { isEqual } from '../../core/isEqual';
import { invalidPriceText, isValidPrice, normalizeAmount } from '../../core/money/amount';
import type { RsvpTier } from '../../data/records';

/** A tier while it is typed. */
export interface TierFormValues {
  id: string;
  name: string;
  description: string;
  price: string;
  capacity: string;
}

export const createTier = (): TierFormValues => ({
  id: `tier_${Date.now()}`,
  name: '',
  description: '',
  price: '',
  capacity: '',
});

const typed = (amount: RsvpTier['price']) => (Number(amount) ? String(amount) : '');

export const toTierForm = ({ id, name, description, price, capacity }: RsvpTier): TierFormValues => ({
  id,
  name: name ?? '',
  description: description ?? '',
  price: typed(price),
  capacity: typed(capacity),
});

/** A tier in which somebody holds a place is closed, and not taken away from them. */
export const removeTier = (tiers: RsvpTier[], removedTier: RsvpTier, holders: number) =>
  holders
    ? tiers.map((tier) => (tier === removedTier ? { ...tier, sold_out: true } : tier))
    : tiers.filter((tier) => tier !== removedTier);

export const reopenTier = (tiers: RsvpTier[], closedTier: RsvpTier) =>
  tiers.map((tier) => (tier === closedTier ? { ...tier, sold_out: undefined } : tier));

/** Why a typed tier can't be taken as it stands. One in which nothing was typed is none. */
export function tierProblem({ name, description, price, capacity }: TierFormValues) {
  if (!isValidPrice(price)) return invalidPriceText(price);
  const isNameless = !name.trim() && !!(description + price + capacity).trim();
  return isNameless ? 'Give the VIP tier a name, or cancel it.' : null;
}

/** The list with the typed tier in its place, or at the end; the same list while the tier has no name, or was only looked at. */
export function applyTierForm(tiers: RsvpTier[], open: TierFormValues): RsvpTier[] {
  const { id, name, description, price, capacity } = open;
  const existingTier = tiers.find((tier) => tier.id === id);
  if (!name.trim() || (existingTier && isEqual(toTierForm(existingTier), open))) return tiers;
  const tier: RsvpTier = {
    ...existingTier,
    id,
    name: name.trim(),
    description: description.trim() || null,
    price: Math.max(0, Number.parseFloat(normalizeAmount(price)) || 0),
    capacity: Math.max(0, Number.parseInt(normalizeAmount(capacity), 10) || 0),
  };
  return existingTier
    ? tiers.map((otherTier) => (otherTier === existingTier ? tier : otherTier))
    : [...tiers, tier];
}
