import { isEqual } from '../../core/isEqual';
import { invalidPriceText, isValidPrice, normalizeAmount } from '../../core/money/amount';
import type { RsvpTier } from '../../data/records';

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

/** Removes a tier, or closes it if there are ticket holders. */
export const removeTier = (tiers: RsvpTier[], removedTier: RsvpTier, holderCount: number) =>
  holderCount
    ? tiers.map((tier) => (tier === removedTier ? { ...tier, sold_out: true } : tier))
    : tiers.filter((tier) => tier !== removedTier);

export const reopenTier = (tiers: RsvpTier[], closedTier: RsvpTier) =>
  tiers.map((tier) => (tier === closedTier ? { ...tier, sold_out: undefined } : tier));

/** Returns the problem of a tier's input, or null. An empty new tier has none. */
export function tierProblem({ name, description, price, capacity }: TierFormValues) {
  if (!isValidPrice(price)) return invalidPriceText(price);
  const hasNoName = !name.trim() && !!(description + price + capacity).trim();
  return hasNoName ? 'Give the VIP tier a name, or cancel it.' : null;
}

/**
 * Adds or replaces the edited tier. Returns `tiers` unchanged if the edited tier has no name or no changes.
 */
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
