/*
 * Turns the filter text of a listener into a function that tests rows. `parseFilter` splits the
 * text into column, optional negation, operator and value, and picks a test once, so that matching
 * a row needs no more parsing. Unreadable filters throw an ApiError while parsing, not later when
 * rows arrive.
 */
import { ApiError } from '../errors';

type Row = Record<string, unknown>;
/** Tests a row. `missing` is the result if the row doesn't contain the column. */
type FilterTest = (row: Row, missing?: boolean) => boolean;

export interface RowFilter {
  /** The compared column; null if the filter accepts every row. */
  column: string | null;
  matches: FilterTest;
}

const MAX_FILTER_VALUES = 100;

const OPERATORS: Record<string, (value: unknown, expected: string) => boolean> = {
  eq: (value, expected) => String(value) === expected,
  neq: (value, expected) => String(value) !== expected,
  lt: (value, expected) => compare(value, expected) < 0,
  lte: (value, expected) => compare(value, expected) <= 0,
  gt: (value, expected) => compare(value, expected) > 0,
  gte: (value, expected) => compare(value, expected) >= 0,
};

function compare(value: unknown, filterValue: string) {
  // Numbers compare by value: 9 against "10" gives -1, though as text "9" would come after "10".
  // If the filter value isn't a number, the result is NaN and all four order operators are false.
  if (typeof value === 'number') return value - Number(filterValue);
  return String(value) < filterValue ? -1 : String(value) > filterValue ? 1 : 0;
}

/** Splits a comma-separated list, respecting and removing quotes. */
function splitList(text: string) {
  // Commas inside quotes don't separate: `"a,b",c` gives `a,b` and `c`.
  const items = text.match(/"(?:[^"\\]|\\.)*"|[^,]+/g) ?? [];
  return items.map((part) => (part.startsWith('"') ? part.slice(1, -1).replace(/\\(.)/g, '$1') : part));
}

/** Parses a listener's filter, such as `event_id=eq.<id>` or `user_id=in.(a,b)`. */
export function parseFilter(text: string | undefined): RowFilter {
  if (!text) return { column: null, matches: () => true };
  const unreadable = new ApiError(400, { message: `Unable to subscribe to changes with filter ${text}` });
  // `user_id=not.in.(a,b)` gives the column `user_id`, the negation, the operator `in` and the
  // value `(a,b)`.
  const match = text.match(/^(\w+)=(not\.)?(\w+)\.(.*)$/s);
  if (!match) throw unreadable;
  const [, column, not, operator, value] = match;
  let test: ((value: unknown) => boolean) | undefined;
  if (operator === 'in') {
    const filterValues = new Set(splitList(value.replace(/^\(|\)$/g, '')));
    if (filterValues.size > MAX_FILTER_VALUES)
      throw new ApiError(400, { message: `Too many values for \`in\` filter. Maximum ${MAX_FILTER_VALUES}` });
    test = (columnValue) => filterValues.has(String(columnValue));
  } else if (operator === 'is') test = (columnValue) => String(columnValue) === value;
  else if (Object.hasOwn(OPERATORS, operator)) {
    // An unquoted value is kept whole, including its commas.
    const [filterValues = ''] = value.startsWith('"') ? splitList(value) : [value];
    // A null column fails every operator here, even `neq`.
    test = (columnValue) => columnValue !== null && OPERATORS[operator](columnValue, filterValues);
  }
  if (!test) throw unreadable;
  const valueTest = test;
  return {
    column,
    // `missing` is returned as it is, without the negation. ChangeDelivery passes true for a
    // first, rough check, because the stream can omit columns, and relies on false for the final
    // one.
    matches: (row, missing = false) => (column in row ? valueTest(row[column]) !== Boolean(not) : missing),
  };
}
