import { changesOf } from '../../core/changesOf';
import { plainAmount } from '../../core/money/amount';
import { newId } from '../../core/text/ids';
import { isRecord } from '../../core/text/records';
import type { MenuItem } from '../../data/events/programme';

const SOLD_OUT = /[\s,–—(-]+sold out\)?$/i;
/** The last number is the price; with an R before it, thousands may stand apart. */
const PRICED = /^(.+?)[\s,:–—-]+(R\s?\d{1,3}(?:[ ,]\d{3})+(?:[.,]\d{1,2})?|R?\s?\d+(?:[.,]\d{1,2})?)$/i;

const isNumber = (price: unknown) => price !== '' && !Number.isNaN(Number(price));

/** "Kota R45, sold out" */
function lineOf({ name, price, available }: MenuItem) {
  const cost =
    price === undefined || price === null || price === '' ? '' : ` ${isNumber(price) ? 'R' : ''}${price}`;
  return `${name}${cost}${available === false ? ', sold out' : ''}`;
}

const itemsOf = (stored: unknown) =>
  Array.isArray(stored)
    ? (stored.filter((item) => isRecord(item) && typeof item.name === 'string') as unknown as MenuItem[])
    : [];

/** A stall's menu as it is typed: one dish a line. */
export const menuLines = (stored: unknown) => itemsOf(stored).map(lineOf).join('\n');

function dishOf(line: string) {
  const text = line.replace(SOLD_OUT, '');
  const [, name = text, price] = PRICED.exec(text) ?? [];
  return { name, price: price ? Number(plainAmount(price)) : undefined, available: text === line };
}

/** What was typed as it is stored. A dish keeps what no line tells of it; of two with one name each its own. */
export function menuTyped(typed: string, stored?: unknown): MenuItem[] {
  const known = itemsOf(stored);
  const lines = typed
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  const changed = known.filter((item) => !lines.includes(lineOf(item)));
  return lines.map((line) => {
    const same = known.find((item) => lineOf(item) === line);
    if (same) return same;
    const dish = dishOf(line);
    const at = changed.findIndex(({ name }) => name === dish.name);
    return { id: newId(), ...(at >= 0 && changed.splice(at, 1)[0]), ...dish };
  });
}

/**
 * What was typed, laid over the menu of now: somebody else may have changed it since it was opened. Of each dish that stands which was
 * changed here; theirs stay as they left them.
 */
export function menuKeeping(typed: string, opened: unknown, now: MenuItem[]): MenuItem[] {
  const before = itemsOf(opened);
  const isDish = (one: MenuItem) => (other: MenuItem) =>
    one.id ? one.id === other.id : one.name === other.name;
  const isNamed = (one: MenuItem) => (other: MenuItem) => one.name === other.name;
  const isNew = (dish: MenuItem) => !before.some(isDish(dish));
  const mine = menuTyped(typed, before);
  const added = now.filter(isNew);
  const kept = mine.flatMap((dish) => {
    const start = before.find(isDish(dish));
    // After a lost answer it is stored already, under another id.
    if (!start) return { ...added.find(isNamed(dish)), ...dish };
    const changes = changesOf(dish, { available: true, ...start });
    const theirs = now.find(isDish(dish));
    if (theirs) return { ...theirs, ...changes };
    return Object.keys(changes).length ? dish : [];
  });
  return [...kept, ...added.filter((dish) => !mine.filter(isNew).some(isNamed(dish)))];
}
