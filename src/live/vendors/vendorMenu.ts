import type { FormatMoney } from '../../core/money/currency';
import { matchesName } from '../../core/text/matchesName';
import { isFlatRecord } from '../../core/text/records';
import type { Vendor } from '../../data/events/vendors';

/** Item on a vendor's menu. */
export interface VendorMenuEntry {
  name: string;
  description: string;
  price: string;
  available: boolean;
}

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

/** Formats a number as an amount of money; other text is shown as entered. */
function formatPrice(price: unknown, money: FormatMoney) {
  if (typeof price === 'number') return money(price);
  const text = textOf(price);
  return text && !Number.isNaN(Number(text)) ? money(text) : text;
}

/** Parses a stored menu. Invalid entries are ignored. */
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

/** Returns vendors whose name or category contains the text. */
export const filterVendors = (vendors: Vendor[], query: string) =>
  vendors.filter(({ name, category }) => matchesName([name, category], query));

export const splitIntoColumns = <T>(rows: T[], rowsPerColumn: number) =>
  Array.from({ length: Math.ceil(rows.length / rowsPerColumn) }, (_, index) =>
    rows.slice(index * rowsPerColumn, (index + 1) * rowsPerColumn),
  );
