import { isValidPrice, normalizeAmount } from '../core/money/amount';
import { SEE_POSTER } from '../eventkit/eventText';
import type { PostForm } from './postForm';

type PriceFormValues = Pick<PostForm, 'entryPrice' | 'vipPrice' | 'vvipPrice' | 'extraTiers'>;

/**
 * Returns all prices with their names, in display order. A later tier replaces an earlier one with the same
 * name.
 */
export function namedPricesOf({ entryPrice, vipPrice, vvipPrice, extraTiers }: PriceFormValues) {
  const entries = [
    { name: 'general', label: 'Gen', price: entryPrice },
    { name: 'vip', label: 'VIP', price: vipPrice },
    { name: 'vvip', label: 'VVIP', price: vvipPrice },
    ...extraTiers.map(({ name, price }) => ({ name: name.trim(), label: name.trim(), price })),
  ]
    .map((entry) => ({ ...entry, price: normalizeAmount(entry.price) }))
    .filter(({ name, price }) => name && price);
  return [...new Map(entries.map((entry) => [entry.name, entry])).values()];
}

export const findInvalidPrice = ({ entryPrice, vipPrice, vvipPrice, extraTiers }: PriceFormValues) =>
  [entryPrice, vipPrice, vvipPrice, ...extraTiers.map(({ price }) => price)].find(
    (price) => !isValidPrice(price),
  );

/** Returns a message if a price has no name, since it couldn't be stored. */
export const unnamedPriceProblem = ({ extraTiers }: Pick<PriceFormValues, 'extraTiers'>) => {
  const unnamedTier = extraTiers.find(({ name, price }) => !name.trim() && price.trim());
  return unnamedTier
    ? `The ticket tier for ${unnamedTier.price.trim()} has no name. Name it, or remove it.`
    : null;
};

/** Returns the event's price columns. `other` is text about further packages, not an amount. */
export function toPriceColumns(form: PriceFormValues, isOnPoster?: boolean | null, otherPackages = '') {
  const prices = Object.fromEntries(namedPricesOf(form).map(({ name, price }) => [name, price]));
  const amounts = Object.values(prices)
    .map((price) => Number.parseFloat(price))
    .filter(Number.isFinite);
  const allPrices = { ...prices, ...(otherPackages.trim() && { other: otherPackages.trim() }) };
  // An event without prices is free, unless the poster contains them.
  const defaultPrice = isOnPoster ? SEE_POSTER.price : 'FREE';
  return {
    price: Object.keys(allPrices).length ? JSON.stringify(allPrices) : defaultPrice,
    ...(amounts.length && { price_min: Math.min(...amounts), price_max: Math.max(...amounts) }),
  };
}
