import { changedFields } from '../../core/changedFields';
import { normalizeAmount } from '../../core/money/amount';
import { newId } from '../../core/text/ids';
import { isFlatRecord } from '../../core/text/records';
import type { MenuItem } from '../../data/events/programme';

const SOLD_OUT_SUFFIX = /[\s,–—(-]+sold out\)?$/i;
/** The last number is the price. With a leading R it may contain thousands separators. */
const PRICED_LINE = /^(.+?)[\s,:–—-]+(R\s?\d{1,3}(?:[ ,]\d{3})+(?:[.,]\d{1,2})?|R?\s?\d+(?:[.,]\d{1,2})?)$/i;

const isNumericPrice = (price: unknown) => price !== '' && !Number.isNaN(Number(price));

/** Returns "Kota R45, sold out". */
function menuItemText({ name, price, available }: MenuItem) {
  const cost =
    price === undefined || price === null || price === ''
      ? ''
      : ` ${isNumericPrice(price) ? 'R' : ''}${price}`;
  return `${name}${cost}${available === false ? ', sold out' : ''}`;
}

const toMenuItems = (menu: unknown) =>
  Array.isArray(menu)
    ? (menu.filter((item) => isFlatRecord(item) && typeof item.name === 'string') as unknown as MenuItem[])
    : [];

/** Returns the menu as editable text, one dish per line. */
export const menuText = (menu: unknown) => toMenuItems(menu).map(menuItemText).join('\n');

function parseMenuLine(line: string) {
  const text = line.replace(SOLD_OUT_SUFFIX, '');
  const [, name = text, price] = PRICED_LINE.exec(text) ?? [];
  return { name, price: price ? Number(normalizeAmount(price)) : undefined, available: text === line };
}

/** Parses the typed menu. Dishes keep the other fields of the stored dish with the same name. */
export function parseMenu(text: string, storedMenu?: unknown): MenuItem[] {
  const storedItems = toMenuItems(storedMenu);
  const lines = text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  const changed = storedItems.filter((item) => !lines.includes(menuItemText(item)));
  return lines.map((line) => {
    const storedItem = storedItems.find((item) => menuItemText(item) === line);
    if (storedItem) return storedItem;
    const dish = parseMenuLine(line);
    const at = changed.findIndex(({ name }) => name === dish.name);
    return { id: newId(), ...(at >= 0 && changed.splice(at, 1)[0]), ...dish };
  });
}

/**
 * Merges the typed menu into the current one, which another user may have edited meanwhile. Only fields
 * changed here are overwritten.
 */
export function mergeMenu(text: string, originalMenu: unknown, currentMenu: MenuItem[]): MenuItem[] {
  const originalItems = toMenuItems(originalMenu);
  const isDish = (a: MenuItem) => (b: MenuItem) => (a.id ? a.id === b.id : a.name === b.name);
  const isNamed = (a: MenuItem) => (b: MenuItem) => a.name === b.name;
  const isNew = (dish: MenuItem) => !originalItems.some(isDish(dish));
  const typedItems = parseMenu(text, originalItems);
  const added = currentMenu.filter(isNew);
  const merged = typedItems.flatMap((dish) => {
    const start = originalItems.find(isDish(dish));
    // After a lost response, the dish is already stored under another id.
    if (!start) return { ...added.find(isNamed(dish)), ...dish };
    const changes = changedFields(dish, { available: true, ...start });
    const currentItem = currentMenu.find(isDish(dish));
    if (currentItem) return { ...currentItem, ...changes };
    return Object.keys(changes).length ? dish : [];
  });
  return [...merged, ...added.filter((dish) => !typedItems.filter(isNew).some(isNamed(dish)))];
}
