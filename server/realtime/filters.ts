type Row = Record<string, unknown>;
/** A column that the row lacks counts as `missing` says. */
type Test = (row: Row, missing?: boolean) => boolean;

const OPERATORS: Record<string, (value: unknown, wanted: string) => boolean> = {
  eq: (value, wanted) => String(value) === wanted,
  neq: (value, wanted) => String(value) !== wanted,
  lt: (value, wanted) => compare(value, wanted) < 0,
  lte: (value, wanted) => compare(value, wanted) <= 0,
  gt: (value, wanted) => compare(value, wanted) > 0,
  gte: (value, wanted) => compare(value, wanted) >= 0,
};

function compare(value: unknown, wanted: string) {
  if (typeof value === 'number') return value - Number(wanted);
  return String(value) < wanted ? -1 : String(value) > wanted ? 1 : 0;
}

/** The parts of a list, commas inside quotes left alone and the quotes taken off. */
function parts(text: string) {
  const found = text.match(/"(?:[^"\\]|\\.)*"|[^,]+/g) ?? [];
  return found.map((part) => (part.startsWith('"') ? part.slice(1, -1).replace(/\\(.)/g, '$1') : part));
}

/** A listener's filter such as `event_id=eq.<id>` or `user_id=in.(a,b)`; null for one that can't be read. */
export function readFilter(text: string | undefined): Test | null {
  if (!text) return () => true;
  const match = text.match(/^(\w+)=(not\.)?(\w+)\.(.*)$/s);
  if (!match) return null;
  const [, column, not, operator, value] = match;
  let test: ((value: unknown) => boolean) | undefined;
  if (operator === 'in') {
    const wanted = new Set(parts(value.replace(/^\(|\)$/g, '')));
    test = (given) => wanted.has(String(given));
  } else if (operator === 'is') test = (given) => String(given) === value;
  else if (Object.hasOwn(OPERATORS, operator)) {
    const [wanted = ''] = value.startsWith('"') ? parts(value) : [value];
    test = (given) => given !== null && OPERATORS[operator](given, wanted);
  }
  const found = test;
  return found
    ? (row, missing = false) => (column in row ? found(row[column]) !== Boolean(not) : missing)
    : null;
}
