import { CURRENCIES, type Currency, DEFAULT_CURRENCY } from './currencies';

const resolveCurrency = (currency: Currency | string | null | undefined) =>
  (typeof currency === 'string' ? CURRENCIES[currency] : currency) ?? DEFAULT_CURRENCY;

interface PriceOptions {
  /** Shows two decimals for whole amounts too. */
  decimals?: boolean;
}

/** Returns the amount as a number, or null if it isn't one. */
function amountOf(value: unknown): number | null {
  if (typeof value !== 'number' && (typeof value !== 'string' || !value.trim())) return null;
  const amount = Number(value);
  return Number.isFinite(amount) ? amount : null;
}

/** Formats an amount in the given currency: "R 1,250", "$5.50", "-KSh 50". */
export function formatPrice(
  amount: unknown,
  currency: Currency | string | null = DEFAULT_CURRENCY,
  { decimals = false }: PriceOptions = {},
): string {
  const { symbol, symbolSpace } = resolveCurrency(currency);
  const prefix = symbol + (symbolSpace ? ' ' : '');
  const number = amountOf(amount);
  if (number === null) return `${prefix}0`;
  const value = Math.abs(number);
  const [integerPart, cents] = value
    .toFixed(decimals || Math.abs(value - Math.round(value)) > 1e-9 ? 2 : 0)
    .split('.');
  const grouped = integerPart.replace(/\B(?=(\d{3})+$)/g, ',');
  return `${number < 0 ? '-' : ''}${prefix}${grouped}${cents ? `.${cents}` : ''}`;
}

/** Converts a rand amount at the given rate and formats it. */
export function formatConvertedPrice(
  amount: unknown,
  currency: Currency,
  rate: number,
  options?: PriceOptions,
) {
  const rand = amountOf(amount);
  return formatPrice(rand === null ? amount : rand * rate, currency, options);
}

/** Formats a rand amount in the user's currency: `useCurrency().format`. */
export type FormatMoney = (amount: unknown, options?: PriceOptions) => string;

function parsed(price: string): unknown {
  try {
    return JSON.parse(price);
  } catch {
    return price;
  }
}

/** Returns whether general admission is free. VIP tickets may still cost something. */
const isFreeEntry = (general: unknown) => /^\s*(free|0+([.,]0*)?)\s*$/i.test(String(general ?? ''));

/** Returns the label of an event's price: "FREE", one amount, "From …" for several, or the text as typed. */
export function priceLabel(price: unknown, money: FormatMoney, options?: PriceOptions): string {
  if (price === null || price === undefined) return 'FREE';
  let prices: unknown = price;
  if (typeof price !== 'object') {
    const text = String(price).trim();
    if (!text || text.toUpperCase() === 'FREE') return 'FREE';
    const amount = amountOf(text);
    if (amount !== null) return amount === 0 ? 'FREE' : money(amount, options);
    if (!/^[{[]/.test(text)) return String(price);
    prices = parsed(text);
    if (!prices || typeof prices !== 'object') return String(price);
  }
  // `other` contains free text such as "2 tables", which isn't an amount.
  const { other, ...tierPrices } = prices as Record<string, unknown>;
  if (isFreeEntry(tierPrices.general)) return 'FREE';
  const amounts = Object.values(tierPrices)
    .map((value) => Number(String(value).replace(/[^\d.]/g, '')))
    .filter((amount) => Number.isFinite(amount) && amount > 0);
  if (amounts.length === 0) return /[1-9]/.test(String(other ?? '')) ? 'TICKETS' : 'FREE';
  const lowest = Math.min(...amounts);
  return `${lowest === Math.max(...amounts) ? '' : 'From '}${money(lowest, options)}`;
}

export const isFreePrice = (price: unknown) => priceLabel(price, String) === 'FREE';
