/*
 * Turns the filter texts of a request into condition trees and holds the tables that map operator
 * words to SQL. A single filter goes straight to readTest, while a logic tree passes through
 * readGroup and readCondition, which call each other until they reach the tests. The two ways
 * differ in where a value ends, so readTest gets its value reader as a function. Each entry point
 * makes its own Scanner, whose position is the shared state, so the reads must run in the order of
 * the text.
 */
import { type Field, Scanner } from './scanner';

export type Condition =
  { kind: 'group'; operator: 'and' | 'or'; negated: boolean; parts: Condition[] } | FieldTest;

export interface FieldTest {
  kind: 'test';
  field: Field;
  negated: boolean;
  operator: string;
  /** `like(all).{…}`: the value is a list, of which any or all items must match. */
  quantifier?: 'any' | 'all';
  /** Language of a text search, as in `fts(english).…`. */
  language?: string;
  value: string | string[];
}

/** The client's operators in SQL. */
export const SQL_OPERATORS: Record<string, string> = {
  eq: '=',
  neq: '<>',
  gt: '>',
  gte: '>=',
  lt: '<',
  lte: '<=',
  like: '~~',
  ilike: '~~*',
  match: '~',
  imatch: '~*',
  cs: '@>',
  cd: '<@',
  ov: '&&',
  sl: '<<',
  sr: '>>',
  nxr: '&<',
  nxl: '&>',
  adj: '-|-',
};
export const TEXT_SEARCH_FUNCTIONS: Record<string, string> = {
  fts: 'to_tsquery',
  plfts: 'plainto_tsquery',
  phfts: 'phraseto_tsquery',
  wfts: 'websearch_to_tsquery',
};
export const SQL_IS_TESTS: Record<string, string> = {
  null: 'is null',
  not_null: 'is not null',
  true: 'is true',
  false: 'is false',
  unknown: 'is unknown',
};
const QUANTIFIED = ['eq', 'like', 'ilike', 'gt', 'gte', 'lt', 'lte', 'match', 'imatch'];

/** Parses `column=operator.value`; the value is the whole rest. */
export function parseFieldTest(field: Field, text: string): FieldTest {
  const scanner = new Scanner(text, 'filter');
  // Outside a group nothing follows the value, so commas and brackets belong to it: `eq.a,b` gives
  // the value `a,b`.
  const test = readTest(scanner, field, () => scanner.rest());
  scanner.end();
  return test;
}

/** Parses `or=(a.eq.1,and(b.gt.2,c.is.null))`. */
export function parseConditionGroup(operator: 'and' | 'or', negated: boolean, text: string): Condition {
  const scanner = new Scanner(text, 'logic tree');
  const group = readGroup(scanner, operator, negated);
  scanner.end();
  return group;
}

function readGroup(scanner: Scanner, operator: 'and' | 'or', negated: boolean): Condition {
  scanner.need('(');
  const parts = scanner.nested(() => scanner.list(() => readCondition(scanner)));
  scanner.need(')');
  return { kind: 'group', operator, negated, parts };
}

function readCondition(scanner: Scanner): Condition {
  // Each opening is tried together with its bracket, so a column such as `order` in `order.eq.1`
  // isn't taken for `or`. With `not.and(a.eq.1)` the third try matches; the bracket stays unread
  // because readGroup needs it.
  for (const negated of [false, true]) {
    for (const operator of ['and', 'or'] as const) {
      const opening = `${negated ? 'not.' : ''}${operator}`;
      if (!scanner.peek(`${opening}(`)) continue;
      scanner.need(opening);
      return readGroup(scanner, operator, negated);
    }
  }
  const field = scanner.field();
  scanner.need('.');
  return readTest(scanner, field, () => groupedValue(scanner));
}

/**
 * Reads `not.`, the operator, an optional word in brackets and the value, in this order.
 * `not.eq.5` gives negated, `eq` and `5`; `like(any).{a,b}` gives the quantifier `any`;
 * `fts(english).cat` gives the language `english`.
 */
function readTest(scanner: Scanner, field: Field, readValue: () => string): FieldTest {
  const negated = scanner.take('not.');
  const operator = scanner.until('.(');
  const test: FieldTest = { kind: 'test', field, negated, operator, value: '' };
  // An own-property test, because a plain lookup would also find inherited names such as
  // `constructor`.
  const isSearch = Object.hasOwn(TEXT_SEARCH_FUNCTIONS, operator);
  if (scanner.take('(')) {
    const identifier = scanner.name();
    scanner.need(')');
    if (isSearch) test.language = identifier;
    else if (QUANTIFIED.includes(operator) && (identifier === 'any' || identifier === 'all'))
      test.quantifier = identifier;
    else scanner.fail(`"${operator}" takes no such word`);
  }
  if (
    !isSearch &&
    !Object.hasOwn(SQL_OPERATORS, operator) &&
    !['in', 'is', 'isdistinct'].includes(operator)
  ) {
    scanner.fail('an operator expected (eq, gt, …)');
  }
  scanner.need('.');
  // The list has its own brackets and quotes inside and outside of groups, so readValue isn't
  // used: `in.(1,2)` gives `['1', '2']`.
  if (operator === 'in') return { ...test, value: readList(scanner) };
  test.value = readValue();
  if (operator === 'is') {
    // Makes `is.NULL` valid. After the check the value is certain to be a key of SQL_IS_TESTS.
    test.value = test.value.toLowerCase();
    if (!Object.hasOwn(SQL_IS_TESTS, test.value))
      scanner.fail('null, not_null, true, false or unknown expected');
  }
  return test;
}

function readList(scanner: Scanner): string[] {
  scanner.need('(');
  // Empty brackets give an empty list, not a list with one empty item.
  if (scanner.take(')')) return [];
  const items = scanner.list(() => (scanner.peek('"') ? scanner.quoted() : scanner.until(',)')));
  scanner.need(')');
  return items;
}

/** Reads a value inside a group, which ends at the next comma or bracket outside of quotes and braces. */
function groupedValue(scanner: Scanner): string {
  if (scanner.peek('"')) return scanner.quoted();
  if (!scanner.peek('{')) return scanner.until(',)');
  const start = scanner.at;
  let open = 0;
  let quoted = false;
  do {
    if (scanner.ended) scanner.fail('"}" expected');
    const letter = scanner.text[scanner.at++];
    if (letter === '\\') scanner.at++;
    else if (letter === '"') quoted = !quoted;
    else if (!quoted && letter === '{') open++;
    else if (!quoted && letter === '}') open--;
  } while (open > 0);
  return scanner.text.slice(start, scanner.at);
}
