/*
 * Parses the parameters of a request into the selection, the options for writes and a list of
 * modifiers. A few reserved keys have their own parsers; each other key is split into a path
 * through joins and a last word, which decides how the value is read. Only the syntax is checked
 * here: whether a table, column or join exists is left to the code that uses the result.
 */
import { ApiError } from '../errors';
import { type Condition, parseConditionGroup, parseFieldTest } from './conditions';
import { type Field, Scanner } from './scanner';

export type SelectedItem =
  { kind: 'all' } | { kind: 'column'; field: Field; label?: string; cast?: string } | SelectedJoin;

export interface SelectedJoin {
  kind: 'join';
  /**
   * A table name, or the column or constraint of a foreign key; candidateRelations accepts them
   * all.
   */
  target: string;
  hint?: string;
  label: string;
  inner: boolean;
  spread: boolean;
  selected: SelectedItem[];
}

export interface OrderItem {
  /** The joined table that contains the sorting column. */
  join?: string;
  field: Field;
  descending: boolean;
  nulls?: 'first' | 'last';
}

/** A parameter that filters, sorts or limits the rows of one table; the path leads through joins. */
export type QueryModifier = { path: string[] } & (
  | { condition: Condition }
  | { order: OrderItem[] }
  | { limit: number }
  | { offset: number }
);

export interface ParsedQuery {
  selected: SelectedItem[];
  modifiers: QueryModifier[];
  columns?: string[];
  onConflict?: string[];
}

const AGGREGATES = ['sum', 'avg', 'min', 'max', 'count'];

function parseSelect(text: string): SelectedItem[] {
  const scanner = new Scanner(text, 'select parameter');
  if (scanner.ended) return [];
  const selected = parseSelectedList(scanner);
  scanner.end();
  return selected;
}

const parseSelectedList = (scanner: Scanner) => scanner.list(() => parseSelectedItem(scanner));

/**
 * Reads one item and decides late whether it is a join or a column: both start with a name and an
 * optional label, and only an opening bracket makes a join.
 */
function parseSelectedItem(scanner: Scanner): SelectedItem {
  if (scanner.take('*')) return { kind: 'all' };
  const spread = scanner.take('...');
  let name = scanner.name();
  let label: string | undefined;
  // A double colon starts a cast, so `a:b` is column b labelled a, but `a::text` is column a as
  // text.
  if (scanner.peek(':') && !scanner.peek('::')) {
    scanner.need(':');
    label = name;
    name = scanner.name();
  }
  let hint: string | undefined;
  let inner = false;
  // The words may come in any order: `posts!author_id!inner(id)` sets the hint `author_id` and
  // `inner`. `left` is accepted but changes nothing, as it is the default.
  while (scanner.take('!')) {
    const identifier = scanner.name();
    if (identifier === 'inner') inner = true;
    else if (identifier !== 'left') hint = identifier;
  }
  // Must come before the test for a bracket, which would read `count()` as a join with an empty
  // selection.
  if (name === 'count' && scanner.take('()')) refuseAggregate();
  if (scanner.take('(')) {
    const selected = scanner.peek(')') ? [] : scanner.nested(() => parseSelectedList(scanner));
    scanner.need(')');
    return { kind: 'join', target: name, hint, label: label ?? name, inner, spread, selected };
  }
  // These marks have a meaning only for joins, so a plain column with one of them is an error.
  if (spread || inner || hint) scanner.fail('"(" expected');
  const field = { name, path: scanner.path() };
  const item: SelectedItem = { kind: 'column', field, label, ...parseCast(scanner) };
  if (scanner.take('.')) {
    // A known aggregate gets the error that aggregates aren't allowed, any other word a syntax
    // error. No item with such a suffix is returned.
    if (!AGGREGATES.includes(scanner.name())) scanner.fail('an aggregate function expected');
    refuseAggregate();
  }
  return item;
}

function refuseAggregate(): never {
  throw new ApiError(400, {
    code: 'PGRST123',
    message: 'Use of aggregate functions is not allowed',
    details: null,
    hint: null,
  });
}

/**
 * Without a cast the result is an empty object, so the item gets no `cast` key. The brackets of an
 * array type are read separately and joined to the name again, as in `text[]`.
 */
const parseCast = (scanner: Scanner) =>
  scanner.take('::') ? { cast: scanner.name() + (scanner.take('[]') ? '[]' : '') } : {};

function parseOrder(text: string): OrderItem[] {
  const scanner = new Scanner(text, 'order');
  const items = scanner.list(() => {
    // The first name may turn out to be a joined table: `author(name).desc` gives the join
    // `author`, the field `name` and a descending order.
    let field = scanner.field();
    let join: string | undefined;
    if (scanner.take('(')) {
      join = field.name;
      field = scanner.field();
      scanner.need(')');
    }
    const item: OrderItem = { join, field, descending: false };
    // Words may stand in any order; of contradicting ones, the last counts.
    while (scanner.take('.')) {
      const identifier = scanner.name();
      if (identifier === 'asc' || identifier === 'desc') item.descending = identifier === 'desc';
      else if (identifier === 'nullsfirst' || identifier === 'nullslast')
        item.nulls = identifier === 'nullsfirst' ? 'first' : 'last';
      else scanner.fail('asc, desc, nullsfirst or nullslast expected');
    }
    return item;
  });
  scanner.end();
  return items;
}

function parseNumber(name: string, text: string) {
  const value = Number(text);
  // Fifteen digits keep the number within the range that JavaScript represents exactly. The
  // pattern also refuses texts that Number would accept, such as an empty one or `1e3`.
  if (/^-?\d{1,15}$/.test(text) && value >= 0) return value;
  if (/^-\d{1,15}$/.test(text)) {
    throw new ApiError(416, {
      code: 'PGRST103',
      message: 'Requested range not satisfiable',
      details: `The ${name} must not be negative.`,
      hint: null,
    });
  }
  return new Scanner(text, `${name} parameter`).fail('a whole number expected');
}

const parseNames = (text: string, subject: string) => {
  const scanner = new Scanner(text, subject);
  const list = scanner.ended ? [] : scanner.list(() => scanner.name());
  scanner.end();
  return list;
};

/**
 * Parses keys such as `a.b.order`, `not.or`, `profiles.username` or `data->>kind` into path and parameter.
 */
function parseModifier(key: string, value: string): QueryModifier {
  const scanner = new Scanner(key, 'parameter name');
  const path = [scanner.name()];
  while (scanner.take('.')) path.push(scanner.name());
  // The path has at least one name at this point, so the result is never undefined.
  const last = path.pop()!;
  // Tested before the reserved words, so that `order->x` filters a column named order instead of
  // sorting.
  if (scanner.peek('->')) {
    const field = { name: last, path: scanner.path() };
    scanner.end();
    return { path, condition: parseFieldTest(field, value) };
  }
  scanner.end();
  if (last === 'order') return { path, order: parseOrder(value) };
  if (last === 'limit') return { path, limit: parseNumber(last, value) };
  if (last === 'offset') return { path, offset: parseNumber(last, value) };
  if (last === 'and' || last === 'or') {
    // For `posts.not.or` the path is `['posts', 'not']` here. Removing `not` leaves the join's
    // path, and the group is negated.
    const negated = path.at(-1) === 'not';
    if (negated) path.pop();
    return { path, condition: parseConditionGroup(last, negated, value) };
  }
  return { path, condition: parseFieldTest({ name: last, path: [] }, value) };
}

export function parseQuery(parameters: Iterable<[string, string]>): ParsedQuery {
  const query: ParsedQuery = { selected: [{ kind: 'all' }], modifiers: [] };
  for (const [key, value] of parameters) {
    // An empty selection counts as `*`. If a reserved key is repeated, the last value wins, while
    // modifiers pile up in their order.
    if (key === 'select') query.selected = parseSelect(value || '*');
    else if (key === 'columns') query.columns = parseNames(value, 'columns parameter');
    else if (key === 'on_conflict') query.onConflict = parseNames(value, 'on_conflict parameter');
    else if (key !== 'apikey') query.modifiers.push(parseModifier(key, value));
  }
  return query;
}
