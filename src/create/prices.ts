import type { PostForm } from './form';

type Prices = Pick<PostForm, 'entryPrice' | 'vipPrice' | 'vvipPrice' | 'extraTiers'>;

/** An amount as it is stored: "R150" is 150, "1,500" and "1 500" are 1500, "150,50" is 150.50; other words stay. */
export function plainAmount(typed: string) {
  const text = typed.trim().replace(/^(?:R|ZAR)\s*(?=\d)/i, '');
  if (/^\d{1,3}([ ,\u00a0]\d{3})+(\.\d*)?$/.test(text)) return text.replace(/[ ,\u00a0]/g, '');
  return /^\d+,\d{1,2}$/.test(text) ? text.replace(',', '.') : text;
}

/** Nothing typed is fine too: it costs nothing. */
export const isPrice = (typed: string) => /^(\d+(\.\d*)?)?$/.test(plainAmount(typed));

/** Everything that has a name and a price, in the order shown; a later tier takes the place of one of its name. */
export function namedPrices({ entryPrice, vipPrice, vvipPrice, extraTiers }: Prices) {
  const entries = [
    { name: 'general', label: 'Gen', price: entryPrice },
    { name: 'vip', label: 'VIP', price: vipPrice },
    { name: 'vvip', label: 'VVIP', price: vvipPrice },
    ...extraTiers.map(({ name, price }) => ({ name: name.trim(), label: name.trim(), price })),
  ]
    .map((entry) => ({ ...entry, price: plainAmount(entry.price) }))
    .filter(({ name, price }) => name && price);
  return [...new Map(entries.map((entry) => [entry.name, entry])).values()];
}

/** The first price that is none. */
export const wrongPrice = ({ entryPrice, vipPrice, vvipPrice, extraTiers }: Prices) =>
  [entryPrice, vipPrice, vvipPrice, ...extraTiers.map(({ price }) => price)].find((price) => !isPrice(price));

export const noPrice = (typed: string) =>
  `“${typed.trim()}” is no price. Type an amount such as 150, or leave it empty.`;

/** The price columns of an event; `other` tells of further packages in words, and is no amount. */
export function ticketPrices(form: Prices, other = '') {
  const prices = Object.fromEntries(namedPrices(form).map(({ name, price }) => [name, price]));
  const amounts = Object.values(prices)
    .map((price) => Number.parseFloat(price))
    .filter(Number.isFinite);
  const told = { ...prices, ...(other.trim() && { other: other.trim() }) };
  return {
    price: Object.keys(told).length ? JSON.stringify(told) : 'FREE',
    ...(amounts.length && { price_min: Math.min(...amounts), price_max: Math.max(...amounts) }),
  };
}
