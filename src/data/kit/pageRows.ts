import { isEqual } from '../../core/isEqual';

type RowId = string | number;

/** The loaded rows of a long list, from its start and without a gap. */
export interface LoadedRows<T> {
  rows: T[];
  /** Total number of rows, if the backend counts them. */
  total?: number;
  hasMore: boolean;
}

export interface RowOptions<T> {
  idOf: (row: T) => RowId;
  /** Comparator for `sort`. Without it, new rows are added first and existing ones keep their position. */
  order?: (a: T, b: T) => number;
}

/** Returns the old array if both are equal, which avoids a re-render. */
export const reuseIfEqual = <T>(current: T[], next: T[]) =>
  next.length === current.length && next.every((row, index) => row === current[index]) ? current : next;

/** Inserts or replaces a row at its position. */
export function upsertRow<T>(loaded: LoadedRows<T>, row: T, { idOf, order }: RowOptions<T>): LoadedRows<T> {
  const id = idOf(row);
  const listed = loaded.rows.find((other) => idOf(other) === id);
  if (listed && isEqual(listed, row)) return loaded;
  if (listed && !order)
    return { ...loaded, rows: loaded.rows.map((other) => (other === listed ? row : other)) };
  const otherRows = loaded.rows.filter((other) => other !== listed);
  const rows = order ? [...otherRows, row].sort(order) : [row, ...otherRows];
  // A row behind the last loaded one arrives later with its own page.
  const isBehind = !!order && loaded.hasMore && rows.at(-1) === row;
  return {
    ...loaded,
    rows: isBehind ? otherRows : rows,
    total: loaded.total === undefined ? undefined : loaded.total + Number(!listed),
  };
}

/** Inserts a row as it was first stored. An existing row is kept, because it may have newer data. */
export const addMissingRow = <T>(loaded: LoadedRows<T>, row: T, rule: RowOptions<T>): LoadedRows<T> =>
  loaded.rows.some((other) => rule.idOf(other) === rule.idOf(row)) ? loaded : upsertRow(loaded, row, rule);

/** Merges new values into their row, or maps all rows. */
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

/** Appends the next page. New rows may have shifted it, so duplicates are removed. */
export function appendPage<T>(
  loaded: LoadedRows<T>,
  page: LoadedRows<T>,
  { idOf }: RowOptions<T>,
): LoadedRows<T> {
  const ids = new Set(loaded.rows.map(idOf));
  const added = page.rows.filter((row) => !ids.has(idOf(row)));
  // A page without new rows ends the list, whatever the total says.
  if (!added.length) return { rows: loaded.rows, hasMore: false };
  return { ...page, rows: [...loaded.rows, ...added] };
}

/**
 * Replaces the first rows with freshly read ones. Rows that are missing there were deleted. Later rows are
 * kept unless there may be a gap.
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
