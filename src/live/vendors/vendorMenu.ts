import type { FormatMoney } from '../../core/money/currency';
import { matchesName } from '../../core/text/matchesName';
import { isFlatRecord } from '../../core/text/records';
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
function formatPrice(price: unknown, money: FormatMoney) {
  if (typeof price === 'number') return money(price);
  const text = textOf(price);
  return text && !Number.isNaN(Number(text)) ? money(text) : text;
}

/** The menu as it was stored by whatever means; what is none counts as empty. */
export function parseVendorMenu(storedMenu: unknown, money: FormatMoney): VendorMenuEntry[] {
  if (!Array.isArray(storedMenu)) return [];
  return storedMenu.filter(isFlatRecord).flatMap(({ name, description, price, available }) =>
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
export const filterVendors = (vendors: Vendor[], query: string) =>
  vendors.filter(({ name, category }) => matchesName([name, category], query));

/** The rows of the strip, column by column. */
export const splitIntoColumns = <T>(rows: T[], rowsPerColumn: number) =>
  Array.from({ length: Math.ceil(rows.length / rowsPerColumn) }, (_, index) =>
    rows.slice(index * rowsPerColumn, (index + 1) * rowsPerColumn),
  );
