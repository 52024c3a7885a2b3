import { isValidPrice, normalizeAmount } from '../core/money/amount';
import { SEE_POSTER } from '../eventkit/eventText';
import type { PostForm } from './postForm';

type PriceFormValues = Pick<PostForm, 'entryPrice' | 'vipPrice' | 'vvipPrice' | 'extraTiers'>;

/** Everything that has a name and a price, in the order shown; a later tier takes the place of one of its name. */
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

/** The first price that is none. */
export const findInvalidPrice = ({ entryPrice, vipPrice, vvipPrice, extraTiers }: PriceFormValues) =>
  [entryPrice, vipPrice, vvipPrice, ...extraTiers.map(({ price }) => price)].find(
    (price) => !isValidPrice(price),
  );

/** What is wrong with a price that has no name: it could not be stored. */
export const unnamedPriceProblem = ({ extraTiers }: Pick<PriceFormValues, 'extraTiers'>) => {
  const nameless = extraTiers.find(({ name, price }) => !name.trim() && price.trim());
  return nameless ? `The ticket tier for ${nameless.price.trim()} has no name. Name it, or remove it.` : null;
};

/** The price columns of an event; `other` tells of further packages in words, and is no amount. */
export function toPriceColumns(form: PriceFormValues, isOnPoster?: boolean | null, otherPackages = '') {
  const prices = Object.fromEntries(namedPricesOf(form).map(({ name, price }) => [name, price]));
  const amounts = Object.values(prices)
    .map((price) => Number.parseFloat(price))
    .filter(Number.isFinite);
  const allPrices = { ...prices, ...(otherPackages.trim() && { other: otherPackages.trim() }) };
  // Without a price it is free, unless the poster says what it costs.
  const unsaid = isOnPoster ? SEE_POSTER.price : 'FREE';
  return {
    price: Object.keys(allPrices).length ? JSON.stringify(allPrices) : unsaid,
    ...(amounts.length && { price_min: Math.min(...amounts), price_max: Math.max(...amounts) }),
  };
}
