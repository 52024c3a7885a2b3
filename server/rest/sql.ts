/*
 * Turns query levels into SQL text, while one SqlWriter collects the bound values of a statement.
 * Rows and conditions are built recursively through a level's joins, so embedded tables become
 * subqueries that share the same value list. Text from one writer must therefore run with that
 * writer's values. Column lookups also record names in the level's used set, which a write reads
 * to decide what its statement returns.
 */
import { ApiError } from '../errors';
import type { Catalogue, Table } from './catalogue';
import {
  type Condition,
  type FieldTest,
  SQL_IS_TESTS,
  SQL_OPERATORS,
  TEXT_SEARCH_FUNCTIONS,
} from './conditions';
import { UnknownNameError } from './databaseErrors';
import { findJoin, type Join, type QueryLevel } from './levels';
import type { OrderItem, SelectedItem } from './query';
import type { Field } from './scanner';

/** Longer results are cut off. */
export const MAX_ROWS = 1000;

/** Quotes an identifier from the catalogue. */
export const quoteName = (name: string) => `"${name.replaceAll('"', '""')}"`;
export const tableSql = (table: Table | string) =>
  `public.${quoteName(typeof table === 'string' ? table : table.name)}`;

/** Validates and quotes a column alias from the request. */
function label(name: string) {
  // An alias comes from the request, so quotes, backslashes and control characters are refused.
  // Postgres cuts identifiers after 63 bytes, and the length is counted in bytes for that reason:
  // 32 letters "é" take 64 bytes and fail.
  if (!/^[^"\\\p{C}]+$/u.test(name) || Buffer.byteLength(name) > 63) {
    throw new ApiError(400, {
      code: 'PGRST100',
      message: 'An alias must be a short plain name',
      details: null,
      hint: null,
    });
  }
  return quoteName(name);
}

/**
 * Builds SQL from query levels. Identifiers come from the catalogue and values are bound, so the request
 * can't inject SQL.
 */
export class SqlWriter {
  readonly values: (string | null)[] = [];

  constructor(readonly catalogue: Catalogue) {}

  bind(value: string | null) {
    // push returns the new length, which is just the number of the placeholder: the first value
    // becomes $1.
    return `$${this.values.push(value)}`;
  }

  /**
   * Returns the query for a level's rows. With `stored` the rows were just written, and their filters have
   * already been applied.
   */
  rows(
    level: QueryLevel,
    from: string,
    { link = [] as string[], stored: isStored = false, limit = MAX_ROWS } = {},
  ): string {
    const spreads = [...level.joins.values()].filter((join) => join.spread);
    const columns = this.columns(level);
    // An update may change the very column it filters on, so testing the filters again would lose
    // rows it has written. Inner joins are still tested, as they decide which rows the response
    // shows. These tests are bound before the lateral joins that precede them in the text, which
    // works because placeholders are numbered.
    const tests = [...link, ...(isStored ? this.innerJoins(level) : this.tests(level))];
    const order = level.order.map((item) => this.order(level, item));
    // With the default limit of 1000, a requested limit of 5000 becomes 1000 and one of 20 stays
    // 20. The limit is left out when the caller passes infinity and the request names none. An
    // empty selection reads null, so that each row is still produced.
    return [
      `select ${columns.join(', ') || 'null'} from ${from} ${level.alias}`,
      ...spreads.map(
        (join) => `left join lateral (${this.joinedRows(level, join)}) ${join.level.alias}s on true`,
      ),
      tests.length ? `where ${tests.join(' and ')}` : '',
      order.length ? `order by ${order.join(', ')}` : '',
      level.limit === undefined && limit === Number.POSITIVE_INFINITY
        ? ''
        : `limit ${this.bind(String(Math.min(level.limit ?? limit, limit)))}`,
      level.offset ? `offset ${this.bind(String(level.offset))}` : '',
    ]
      .filter(Boolean)
      .join(' ');
  }

  /** Returns the SQL conditions for the level's rows. */
  tests(level: QueryLevel): string[] {
    return [
      ...level.conditions.map((condition) => this.condition(level, condition)),
      ...this.innerJoins(level),
    ];
  }

  private innerJoins(level: QueryLevel) {
    return [...level.joins.values()].filter((join) => join.inner).map((join) => this.exists(level, join));
  }

  private columns(level: QueryLevel): string[] {
    // There is no "group by", so a count next to another selected item is refused.
    const counts = level.selected.filter((item) => this.isCount(level, item));
    if (counts.length > 0 && counts.length < level.selected.length) {
      throw new ApiError(400, {
        code: 'PGRST123',
        message: 'Use of aggregate functions is not allowed',
        details: 'A count stands alone.',
        hint: null,
      });
    }
    return level.selected.flatMap((item) => {
      if (item.kind === 'all') {
        // The star tells a write to return whole rows instead of single columns.
        level.used.add('*');
        return `${level.alias}.*`;
      }
      if (item.kind === 'join') return this.joinColumn(level, level.joins.get(item)!);
      const isCount = this.isCount(level, item);
      const value = isCount ? 'count(*)' : this.field(level, (item as { field: Field }).field);
      const text = item.cast ? `cast(${value} as ${this.type(item.cast)})` : value;
      const { name, path } = item.field;
      // Without an alias, the last key that isn't a number names the value: data->tags->0 is
      // called "tags", and data->0 falls back to "data".
      const key = path.map((step) => step.key).findLast((step) => !/^\d+$/.test(step));
      return `${text} as ${label(item.label ?? key ?? name)}`;
    });
  }

  /** Returns whether the item counts rows: it is named `count`, and the table has no column of that name. */
  private isCount(level: QueryLevel, item: SelectedItem) {
    return item.kind === 'column' && item.field.name === 'count' && !level.columns.has('count');
  }

  private type(name: string) {
    const isList = name.endsWith('[]');
    // A type name can't be bound as a value, so the SQL gets the catalogue's spelling and not the
    // request's. For "text[]", "text" is looked up and the brackets are added again.
    const typeName = this.catalogue.types.get(isList ? name.slice(0, -2) : name);
    if (typeName) return typeName + (isList ? '[]' : '');
    throw new UnknownNameError(400, {
      code: '42704',
      message: `type "${name}" does not exist`,
      details: null,
      hint: null,
    });
  }

  private joinColumn(level: QueryLevel, join: Join): string[] {
    // An embedded table without selected columns adds nothing to the output, but can still filter
    // the rows if it is an inner join.
    if (join.level.selected.length === 0) return [];
    if (join.spread) return [`${join.level.alias}s.*`];
    const rows = this.joinedRows(level, join);
    // json_agg gives null for no rows, so an empty list replaces it. A to-one relation without a
    // match stays null, as its subquery returns no row.
    const value = join.relation.toMany ? `coalesce(json_agg(r), '[]')` : 'row_to_json(r)';
    return [`(select ${value} from (${rows}) r) as ${label(join.label)}`];
  }

  private joinedRows(level: QueryLevel, join: Join) {
    return this.rows(join.level, tableSql(join.relation.target), { link: this.link(level, join) });
  }

  private link(level: QueryLevel, { relation, level: { alias } }: Join): string[] {
    // Going through column() also marks the join's key columns as used. A write then returns them
    // even if the client didn't select them, which the join to the written rows needs.
    const ownColumn = (name: string) => this.column(level, name);
    const { pairs, through } = relation;
    if (!through)
      return pairs.map(([name, otherColumn]) => `${alias}.${quoteName(otherColumn)} = ${ownColumn(name)}`);
    // A many-to-many relation goes through a table between the two, under the alias with "b"
    // added. Testing with exists keeps a target row single even if several rows in between lead to
    // it.
    const between = [
      ...pairs.map(([name, otherColumn]) => `${alias}b.${quoteName(otherColumn)} = ${ownColumn(name)}`),
      ...through.onward.map(
        ([name, otherColumn]) => `${alias}b.${quoteName(name)} = ${alias}.${quoteName(otherColumn)}`,
      ),
    ];
    return [`exists (select 1 from ${tableSql(through.table)} ${alias}b where ${between.join(' and ')})`];
  }

  private exists(level: QueryLevel, join: Join) {
    // The joined level's own tests include its inner joins, so nested inner joins become nested
    // exists tests.
    const tests = [...this.link(level, join), ...this.tests(join.level)];
    return `exists (select 1 from ${tableSql(join.relation.target)} ${join.level.alias} where ${tests.join(' and ')})`;
  }

  /**
   * Returns whether the name is a computed field: a function of the table's row, which is read like a column.
   */
  private isComputed(level: QueryLevel, name: string) {
    const forms = this.catalogue.functions.get(name) ?? [];
    return forms.some(
      ({ arguments: [row, ...more] }) => row?.type === `public.${level.name}` && !more.length,
    );
  }

  column(level: QueryLevel, name: string) {
    if (!level.columns.has(name) && !this.isComputed(level, name)) {
      throw new UnknownNameError(400, {
        code: '42703',
        message: `column ${level.name}.${name} does not exist`,
        details: null,
        hint: null,
      });
    }
    level.used.add(name);
    return `${level.alias}.${quoteName(name)}`;
  }

  private field(level: QueryLevel, { name, path }: Field) {
    const column = this.column(level, name);
    if (path.length === 0) return column;
    // A computed field has no entry in columns, so its type is undefined here and it is converted
    // with to_jsonb like other values that aren't JSON.
    const type = level.columns.get(name)?.type;
    const steps = path.map(({ key, asText }) => {
      // A key of digits is a place in a list. Nine digits always fit into a Postgres integer, and
      // a longer number is used as a text key instead.
      const isPlace = /^\d{1,9}$/.test(key);
      return ` ${asText ? '->>' : '->'} ${this.bind(key)}::${isPlace ? 'integer' : 'text'}`;
    });
    return `(${type === 'json' || type === 'jsonb' ? column : `to_jsonb(${column})`}${steps.join('')})`;
  }

  private order(level: QueryLevel, { join: joinName, field, descending, nulls }: OrderItem) {
    let value: string;
    if (joinName) {
      const join = findJoin(level, joinName);
      // The subquery used for sorting may return one row at most, which rules out to-many
      // relations.
      if (!join || join.relation.toMany) {
        throw new ApiError(400, {
          code: join ? 'PGRST118' : 'PGRST108',
          message: join
            ? `A related order on '${joinName}' is not possible`
            : `'${joinName}' is not an embedded resource in this request`,
          details: null,
          hint: null,
        });
      }
      const inner = this.field(join.level, field);
      // The joined level's filters apply here too, so a row whose related row is filtered out
      // sorts as null.
      const tests = [...this.link(level, join), ...this.tests(join.level)];
      const from = `${tableSql(join.relation.target)} ${join.level.alias}`;
      value = `(select ${inner} from ${from} where ${tests.join(' and ')})`;
    } else {
      value = this.field(level, field);
    }
    return `${value}${descending ? ' desc' : ''}${nulls ? ` nulls ${nulls}` : ''}`;
  }

  private condition(level: QueryLevel, condition: Condition): string {
    const negate = condition.negated ? 'not ' : '';
    if (condition.kind === 'test') return `${negate}(${this.test(level, condition)})`;
    const parts = condition.parts.map((part) => this.condition(level, part));
    return `${negate}(${parts.join(` ${condition.operator} `)})`;
  }

  private test(level: QueryLevel, test: FieldTest): string {
    const { operator, quantifier } = test;
    // Embedded tables are looked up before columns. With an embedded "posts", "posts=is.null"
    // keeps rows without matching posts, and not_null keeps those with some.
    const join = test.field.path.length === 0 && findJoin(level, test.field.name);
    if (join && operator === 'is' && (test.value === 'null' || test.value === 'not_null')) {
      return `${test.value === 'null' ? 'not ' : ''}${this.exists(level, join)}`;
    }
    const field = this.field(level, test.field);
    if (operator === 'is') return `${field} ${SQL_IS_TESTS[test.value as string]}`;
    // The list is bound as one array value, so its length doesn't change the SQL. An empty list
    // becomes {} and matches nothing.
    if (operator === 'in') return `${field} = any(${this.bind(arrayLiteral(test.value as string[]))})`;
    // Both like and ilike accept * as a wildcard: "al*" becomes "al%".
    const value = operator.endsWith('like') ? String(test.value).replaceAll('*', '%') : String(test.value);
    if (operator === 'isdistinct') return `${field} is distinct from ${this.bind(value)}`;
    if (Object.hasOwn(TEXT_SEARCH_FUNCTIONS, operator)) {
      // The placeholder is bound once but may appear twice below, so the text and the search query
      // are processed in the same language. A tsvector column is already processed and isn't
      // converted again.
      const language = test.language ? `${this.bind(test.language)}::text::regconfig, ` : '';
      const type = level.columns.get(test.field.name)?.type;
      const text = type === 'tsvector' ? field : `to_tsvector(${language}${field})`;
      return `${text} @@ ${TEXT_SEARCH_FUNCTIONS[operator]}(${language}${this.bind(value)})`;
    }
    return `${field} ${SQL_OPERATORS[operator]} ${quantifier ? `${quantifier}(${this.bind(value)})` : this.bind(value)}`;
  }
}

/** Converts a list to a Postgres array literal. */
const arrayLiteral = (items: (string | null)[]): string =>
  `{${items.map((item) => (item === null ? 'null' : `"${item.replace(/["\\]/g, '\\$&')}"`)).join(',')}}`;
