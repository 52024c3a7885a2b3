import { isEqual } from '../../core/isEqual';

type RowId = string | number;

/** What is known of a long list: its beginning, without a gap. */
export interface LoadedRows<T> {
  rows: T[];
  /** How many there are in all, where somebody counts them. */
  total?: number;
  hasMore: boolean;
}

export interface RowOptions<T> {
  idOf: (row: T) => RowId;
  /** Where a row stands, as for `sort`; without it new ones go first, and known ones stay where they are. */
  order?: (one: T, other: T) => number;
}

/** An equal list stays the same object: nothing is drawn again. */
export const reuseIfEqual = <T>(current: T[], next: T[]) =>
  next.length === current.length && next.every((row, index) => row === current[index]) ? current : next;

/** A row that came or moved takes its place. */
export function upsertRow<T>(loaded: LoadedRows<T>, row: T, { idOf, order }: RowOptions<T>): LoadedRows<T> {
  const id = idOf(row);
  const listed = loaded.rows.find((other) => idOf(other) === id);
  if (listed && isEqual(listed, row)) return loaded;
  if (listed && !order)
    return { ...loaded, rows: loaded.rows.map((other) => (other === listed ? row : other)) };
  const otherRows = loaded.rows.filter((other) => other !== listed);
  const rows = order ? [...otherRows, row].sort(order) : [row, ...otherRows];
  // Behind all that was read it comes with its own page.
  const isBehind = !!order && loaded.hasMore && rows.at(-1) === row;
  return {
    ...loaded,
    rows: isBehind ? otherRows : rows,
    total: loaded.total === undefined ? undefined : loaded.total + Number(!listed),
  };
}

/** A row as it was when it was stored: one that is known stays as it is. */
export const addMissingRow = <T>(loaded: LoadedRows<T>, row: T, rule: RowOptions<T>): LoadedRows<T> =>
  loaded.rows.some((other) => rule.idOf(other) === rule.idOf(row)) ? loaded : upsertRow(loaded, row, rule);

/** Lays new values over the row that they belong to, or changes each in turn. */
export function patchRows<T>(
  loaded: LoadedRows<T>,
  change: Partial<T> | ((row: T) => T),
  { idOf, order }: RowOptions<T>,
): LoadedRows<T> {
  const next =
    typeof change === 'function'
      ? change
      : (row: T) => (idOf(row) === idOf(change as T) ? { ...row, ...change } : row);
  const changed = reuseIfEqual(
    loaded.rows,
    loaded.rows.map((row) => {
      const changedRow = next(row);
      return isEqual(row, changedRow) ? row : changedRow;
    }),
  );
  if (changed === loaded.rows) return loaded;
  return { ...loaded, rows: order ? [...changed].sort(order) : changed };
}

export function withoutRow<T>(loaded: LoadedRows<T>, id: RowId, { idOf }: RowOptions<T>): LoadedRows<T> {
  const rows = loaded.rows.filter((row) => idOf(row) !== id);
  if (rows.length === loaded.rows.length) return loaded;
  return { ...loaded, rows, total: loaded.total === undefined ? undefined : loaded.total - 1 };
}

/** The rows behind those that are known; something new may have pushed them down by some places. */
export function appendPage<T>(
  loaded: LoadedRows<T>,
  page: LoadedRows<T>,
  { idOf }: RowOptions<T>,
): LoadedRows<T> {
  const ids = new Set(loaded.rows.map(idOf));
  const added = page.rows.filter((row) => !ids.has(idOf(row)));
  // A page without news ends the list, whatever was counted.
  if (!added.length) return { rows: loaded.rows, hasMore: false };
  return { ...page, rows: [...loaded.rows, ...added] };
}

/**
 * The beginning read anew. What it lacks is gone; what was read further on stays behind it, unless there may be a gap
 * between the two.
 */
export function mergeFirstPage<T>(
  loaded: LoadedRows<T>,
  page: LoadedRows<T>,
  { idOf, order }: RowOptions<T>,
): LoadedRows<T> {
  const before = new Map(loaded.rows.map((row) => [idOf(row), row]));
  const read = page.rows.map((row) => {
    const listed = before.get(idOf(row));
    return listed && isEqual(listed, row) ? listed : row;
  });
  const ids = new Set(read.map(idOf));
  const last = read.at(-1);
  const joint = loaded.rows.findIndex((row) => last && idOf(row) === idOf(last));
  const isBehind = (row: T, at: number) => (order ? order(row, last!) > 0 : at > joint);
  const isJoined = order
    ? loaded.rows.some((row) => ids.has(idOf(row)))
    : joint >= 0 && read.length < loaded.rows.length;
  const laterRows =
    page.hasMore && isJoined
      ? loaded.rows.filter((row, index) => !ids.has(idOf(row)) && isBehind(row, index))
      : [];
  const rows = reuseIfEqual(loaded.rows, [...read, ...laterRows]);
  if (!laterRows.length) return { ...page, rows };
  return { ...page, rows, hasMore: page.total === undefined ? loaded.hasMore : rows.length < page.total };
}
