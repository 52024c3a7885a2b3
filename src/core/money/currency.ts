import { CURRENCIES, type Currency, DEFAULT_CURRENCY } from './currencies';

const resolveCurrency = (currency: Currency | string | null | undefined) =>
  (typeof currency === 'string' ? CURRENCIES[currency] : currency) ?? DEFAULT_CURRENCY;

interface PriceOptions {
  /** Two decimals also for whole amounts. */
  decimals?: boolean;
}

/** The amount as a number; null for what is none. */
function amountOf(value: unknown): number | null {
  if (typeof value !== 'number' && (typeof value !== 'string' || !value.trim())) return null;
  const amount = Number(value);
  return Number.isFinite(amount) ? amount : null;
}

/** An amount of the given currency as people read it: "R 1,250", "$5.50", "-KSh 50". */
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

/** A rand amount converted at the given rate; anything else is shown as it came. */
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

/** The entry itself is said to cost nothing, whatever a VIP pays. */
const isFreeEntry = (general: unknown) => /^\s*(free|0+([.,]0*)?)\s*$/i.test(String(general ?? ''));

/** The label of an event's price: "FREE", one amount, "From …" for several, or the words that were typed. */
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
  // What is said of further packages is no amount: "2 tables".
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
