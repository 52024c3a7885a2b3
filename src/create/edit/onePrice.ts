import { plainAmount } from '../../core/money/amount';
import type { RsvpTier } from '../../data/records';
import type { EditForm } from './editForm';

const amount = (price: unknown) => Number.parseFloat(plainAmount(String(price || ''))) || 0;
const FIELDS = new Map([
  ['general', 'entryPrice'],
  ['vip', 'vipPrice'],
  ['vvip', 'vvipPrice'],
] as const);

/** Where the price list has what is called like a tier, and how another price gets there. */
function listed(form: EditForm, tier: RsvpTier) {
  const name = String(tier.name || '')
    .trim()
    .toLowerCase();
  const field = FIELDS.get(name as 'general');
  if (field) return { price: form[field], to: (price: string) => ({ ...form, [field]: price }) };
  const isNamed = (one: { name: string }) => one.name.trim().toLowerCase() === name;
  return {
    price: form.extraTiers.find(isNamed)?.price ?? '',
    to: (price: string) => ({
      ...form,
      extraTiers: form.extraTiers.map((one) => (isNamed(one) ? { ...one, price } : one)),
    }),
  };
}

/** What stands in the price list and as a tier under one name, at one price, costs the same once either is changed. */
export function atOnePrice(before: EditForm, form: EditForm): EditForm {
  let now = form;
  for (const was of before.tiers) {
    const tier = now.tiers.find(({ id }) => id === was.id);
    const cost = amount(was.price);
    // As the host left it: two tiers of one name don't change each other.
    const { price } = listed(form, was);
    const wasOne = !!listed(before, was).price && amount(listed(before, was).price) === cost;
    if (!wasOne || !price || tier?.name !== was.name) continue;
    const [ofTier, ofList] = [amount(tier.price), amount(price)];
    if (ofTier !== cost && ofList === cost) now = listed(now, was).to(String(ofTier));
    if (ofTier === cost && ofList !== cost)
      now = { ...now, tiers: now.tiers.map((one) => (one === tier ? { ...one, price: ofList } : one)) };
  }
  return now;
}
