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
  const isNamed = (extraTier: { name: string }) => extraTier.name.trim().toLowerCase() === name;
  return {
    price: form.extraTiers.find(isNamed)?.price ?? '',
    to: (price: string) => ({
      ...form,
      extraTiers: form.extraTiers.map((extraTier) =>
        isNamed(extraTier) ? { ...extraTier, price } : extraTier,
      ),
    }),
  };
}

/** If a price list entry and a tier have the same name and price, changing one updates the other. */
export function syncTierPrices(before: EditForm, form: EditForm): EditForm {
  let now = form;
  for (const was of before.tiers) {
    const tier = now.tiers.find(({ id }) => id === was.id);
    const cost = amount(was.price);
    // Use the original values: two tiers with the same name must not change each other.
    const { price } = findListedPrice(form, was);
    const wasOne =
      !!findListedPrice(before, was).price && amount(findListedPrice(before, was).price) === cost;
    if (!wasOne || !price || tier?.name !== was.name) continue;
    const [ofTier, ofList] = [amount(tier.price), amount(price)];
    if (ofTier !== cost && ofList === cost) now = findListedPrice(now, was).to(String(ofTier));
    if (ofTier === cost && ofList !== cost)
      now = {
        ...now,
        tiers: now.tiers.map((otherTier) =>
          otherTier === tier ? { ...otherTier, price: ofList } : otherTier,
        ),
      };
  }
  return now;
}
