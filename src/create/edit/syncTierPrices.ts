import { normalizeAmount } from '../../core/money/amount';
import type { RsvpTier } from '../../data/records';
import type { EditForm } from './editForm';

const amount = (price: unknown) => Number.parseFloat(normalizeAmount(String(price || ''))) || 0;
const PRICE_FIELD_BY_NAME = new Map([
  ['general', 'entryPrice'],
  ['vip', 'vipPrice'],
  ['vvip', 'vvipPrice'],
] as const);

/** Returns the price list entry with the tier's name, and a function that changes it. */
function findListedPrice(form: EditForm, tier: RsvpTier) {
  const name = String(tier.name || '')
    .trim()
    .toLowerCase();
  const field = PRICE_FIELD_BY_NAME.get(name as 'general');
  if (field) return { price: form[field], to: (price: string) => ({ ...form, [field]: price }) };
  const hasSameName = (extraTier: { name: string }) => extraTier.name.trim().toLowerCase() === name;
  return {
    price: form.extraTiers.find(hasSameName)?.price ?? '',
    to: (price: string) => ({
      ...form,
      extraTiers: form.extraTiers.map((extraTier) =>
        hasSameName(extraTier) ? { ...extraTier, price } : extraTier,
      ),
    }),
  };
}

/**
 * Keeps prices in sync: if a price list entry and a tier had the same name and price, changing one updates
 * the other.
 */
export function syncTierPrices(before: EditForm, form: EditForm): EditForm {
  let now = form;
  for (const previousTier of before.tiers) {
    const tier = now.tiers.find(({ id }) => id === previousTier.id);
    const cost = amount(previousTier.price);
    // Use the original values: two tiers with the same name must not change each other.
    const { price } = findListedPrice(form, previousTier);
    const wereEqual =
      !!findListedPrice(before, previousTier).price &&
      amount(findListedPrice(before, previousTier).price) === cost;
    if (!wereEqual || !price || tier?.name !== previousTier.name) continue;
    const [tierPrice, listPrice] = [amount(tier.price), amount(price)];
    if (tierPrice !== cost && listPrice === cost)
      now = findListedPrice(now, previousTier).to(String(tierPrice));
    if (tierPrice === cost && listPrice !== cost)
      now = {
        ...now,
        tiers: now.tiers.map((otherTier) =>
          otherTier === tier ? { ...otherTier, price: listPrice } : otherTier,
        ),
      };
  }
  return now;
}
