import { isSame } from '../../core/isSame';

type Id = string | number;

/** What is known of a long list: its beginning, without a gap. */
export interface Known<T> {
  rows: T[];
  /** How many there are in all, where somebody counts them. */
  total?: number;
  hasMore: boolean;
}

export interface Rule<T> {
  idOf: (row: T) => Id;
  /** Where a row stands, as for `sort`; without it new ones go first, and known ones stay where they are. */
  order?: (one: T, other: T) => number;
}

/** An equal list stays the same object: nothing is drawn again. */
export const keepSame = <T>(known: T[], next: T[]) =>
  next.length === known.length && next.every((row, at) => row === known[at]) ? known : next;

/** A row that came or moved takes its place. */
export function withRow<T>(known: Known<T>, row: T, { idOf, order }: Rule<T>): Known<T> {
  const id = idOf(row);
  const listed = known.rows.find((one) => idOf(one) === id);
  if (listed && isSame(listed, row)) return known;
  if (listed && !order) return { ...known, rows: known.rows.map((one) => (one === listed ? row : one)) };
  const others = known.rows.filter((one) => one !== listed);
  const rows = order ? [...others, row].sort(order) : [row, ...others];
  // Behind all that was read it comes with its own page.
  const isBehind = !!order && known.hasMore && rows.at(-1) === row;
  return {
    ...known,
    rows: isBehind ? others : rows,
    total: known.total === undefined ? undefined : known.total + Number(!listed),
  };
}

/** A row as it was when it was stored: one that is known stays as it is. */
export const withNew = <T>(known: Known<T>, row: T, rule: Rule<T>): Known<T> =>
  known.rows.some((one) => rule.idOf(one) === rule.idOf(row)) ? known : withRow(known, row, rule);

/** Lays new values over the row that they belong to, or changes each in turn. */
export function withChange<T>(
  known: Known<T>,
  change: Partial<T> | ((row: T) => T),
  { idOf, order }: Rule<T>,
): Known<T> {
  const next =
    typeof change === 'function'
      ? change
      : (row: T) => (idOf(row) === idOf(change as T) ? { ...row, ...change } : row);
  const changed = keepSame(
    known.rows,
    known.rows.map((row) => {
      const changedRow = next(row);
      return isSame(row, changedRow) ? row : changedRow;
    }),
  );
  if (changed === known.rows) return known;
  return { ...known, rows: order ? [...changed].sort(order) : changed };
}

export function without<T>(known: Known<T>, id: Id, { idOf }: Rule<T>): Known<T> {
  const rows = known.rows.filter((row) => idOf(row) !== id);
  if (rows.length === known.rows.length) return known;
  return { ...known, rows, total: known.total === undefined ? undefined : known.total - 1 };
}

/** The rows behind those that are known; something new may have pushed them down by some places. */
export function withNext<T>(known: Known<T>, page: Known<T>, { idOf }: Rule<T>): Known<T> {
  const ids = new Set(known.rows.map(idOf));
  const added = page.rows.filter((row) => !ids.has(idOf(row)));
  // A page without news ends the list, whatever was counted.
  if (!added.length) return { rows: known.rows, hasMore: false };
  return { ...page, rows: [...known.rows, ...added] };
}

/**
 * The beginning read anew. What it lacks is gone; what was read further on stays behind it, unless there may be a gap
 * between the two.
 */
export function withBeginning<T>(known: Known<T>, page: Known<T>, { idOf, order }: Rule<T>): Known<T> {
  const before = new Map(known.rows.map((row) => [idOf(row), row]));
  const read = page.rows.map((row) => {
    const listed = before.get(idOf(row));
    return listed && isSame(listed, row) ? listed : row;
  });
  const ids = new Set(read.map(idOf));
  const last = read.at(-1);
  const joint = known.rows.findIndex((row) => last && idOf(row) === idOf(last));
  const isBehind = (row: T, at: number) => (order ? order(row, last!) > 0 : at > joint);
  const isJoined = order
    ? known.rows.some((row) => ids.has(idOf(row)))
    : joint >= 0 && read.length < known.rows.length;
  const behind =
    page.hasMore && isJoined ? known.rows.filter((row, at) => !ids.has(idOf(row)) && isBehind(row, at)) : [];
  const rows = keepSame(known.rows, [...read, ...behind]);
  if (!behind.length) return { ...page, rows };
  return { ...page, rows, hasMore: page.total === undefined ? known.hasMore : rows.length < page.total };
}
