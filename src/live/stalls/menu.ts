import type { Money } from '../../core/money/currency';
import { isNamed } from '../../core/text/isNamed';
import { isRecord } from '../../core/text/records';
import type { Vendor } from '../../data/events/vendors';

/** What a stall sells. */
export interface VendorMenuEntry {
  name: string;
  description: string;
  price: string;
  available: boolean;
}

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

/** In rand, as a number; or in the stall's own words. */
function formatPrice(price: unknown, money: Money) {
  if (typeof price === 'number') return money(price);
  const text = textOf(price);
  return text && !Number.isNaN(Number(text)) ? money(text) : text;
}

/** The menu as it was stored by whatever means; what is none counts as empty. */
export function menuOf(stored: unknown, money: Money): VendorMenuEntry[] {
  if (!Array.isArray(stored)) return [];
  return stored.filter(isRecord).flatMap(({ name, description, price, available }) =>
    textOf(name)
      ? [
          {
            name: textOf(name),
            description: textOf(description),
            price: formatPrice(price, money),
            available: available !== false,
          },
        ]
      : [],
  );
}

/** Those whose name or kind holds what is typed. */
export const findStalls = (vendors: Vendor[], typed: string) =>
  vendors.filter(({ name, category }) => isNamed([name, category], typed));

/** The rows of the strip, column by column. */
export const columnsOf = <T>(rows: T[], high: number) =>
  Array.from({ length: Math.ceil(rows.length / high) }, (_, at) => rows.slice(at * high, (at + 1) * high));
