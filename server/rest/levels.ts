/*
 * Builds the tree of tables that a query reads, one level for each table. A first pass walks the
 * selection, finds the relation of each join and builds the level below it. A second pass hands
 * each filter, order, limit and offset to the level that its path names; it needs the finished
 * tree, because paths are resolved through the labels of the joins.
 */
import { ApiError } from '../errors';
import { type Catalogue, type Column, type RowSource, tableSource } from './catalogue';
import type { Condition } from './conditions';
import type { OrderItem, ParsedQuery, QueryModifier, SelectedItem } from './query';
import { findRelation, type Relation } from './relations';

/** Maximum depth of nested joins: each runs for every row of the outer one. */
const MAX_JOIN_DEPTH = 4;

/** One table of a query: its selected columns, conditions and joins. */
export interface QueryLevel {
  name: string;
  /** The table's alias in SQL. */
  alias: string;
  columns: Map<string, Pick<Column, 'name' | 'type'>>;
  selected: SelectedItem[];
  /**
   * Keyed by the item object itself, so a lookup needs the same object that stands in `selected`.
   */
  joins: Map<SelectedItem, Join>;
  conditions: Condition[];
  order: OrderItem[];
  limit?: number;
  offset?: number;
  /** Columns that the SQL uses; '*' for all. A write returns only these. */
  used: Set<string>;
}

export interface Join {
  label: string;
  relation: Relation;
  level: QueryLevel;
  inner: boolean;
  spread: boolean;
}

export function buildLevels(catalogue: Catalogue, source: RowSource, query: ParsedQuery): QueryLevel {
  // Shared by all recursive calls, which makes the aliases unique within the query: `a(b),c` gives
  // `t0` for the root, then `t1`, `t2` and `t3` for a, b and c.
  let count = 0;
  const build = (from: RowSource, selected: SelectedItem[], depth = 0): QueryLevel => {
    const level: QueryLevel = {
      name: from.name,
      alias: `t${count++}`,
      columns: new Map(from.columns.map((column) => [column.name, column])),
      selected,
      joins: new Map(),
      conditions: [],
      order: [],
      used: new Set(),
    };
    for (const item of selected) {
      if (item.kind !== 'join') continue;
      // The root has depth 0, so `a(b(c(d)))` still passes and a join inside `d` is refused.
      if (depth === MAX_JOIN_DEPTH) {
        throw new ApiError(400, {
          code: 'PGRST100',
          message: `Joins may stand ${MAX_JOIN_DEPTH} deep at most`,
          details: null,
          hint: null,
        });
      }
      const relation = findRelation(catalogue, from, item);
      // The check stands before the recursion, so a refused spread doesn't have its inner joins
      // resolved first.
      if (item.spread && relation.toMany) {
        throw new ApiError(400, {
          code: 'PGRST119',
          message: `A spread operation on '${item.target}' is not possible`,
          details: `'${from.name}' and '${item.target}' do not form a many-to-one or one-to-one relationship`,
          hint: null,
        });
      }
      level.joins.set(item, {
        label: item.label,
        relation,
        level: build(tableSource(relation.target), item.selected, depth + 1),
        inner: item.inner,
        spread: item.spread,
      });
    }
    return level;
  };
  const root = build(source, query.selected);
  for (const shape of query.modifiers) applyModifier(levelAt(root, shape.path), shape);
  return root;
}

/**
 * Conditions add up, while a repeated order, limit or offset replaces the earlier one.
 */
function applyModifier(level: QueryLevel, modifier: QueryModifier) {
  if ('condition' in modifier) level.conditions.push(modifier.condition);
  else if ('order' in modifier) level.order = modifier.order;
  else if ('limit' in modifier) level.limit = modifier.limit;
  else level.offset = modifier.offset;
}

/**
 * Searches by label, not by table: after `author:users(name)`, filters must say `author.name`. If
 * two joins share a label, the first is found.
 */
export const findJoin = (level: QueryLevel, name: string) =>
  [...level.joins.values()].find((join) => join.label === name);

function levelAt(root: QueryLevel, path: string[]): QueryLevel {
  // An empty path stays at the root; `['posts', 'comments']` goes down two joins.
  let level = root;
  for (const name of path) {
    const join = findJoin(level, name);
    if (!join) {
      throw new ApiError(400, {
        code: 'PGRST108',
        message: `'${name}' is not an embedded resource in this request`,
        details: null,
        hint: `Verify that '${name}' is included in the 'select' query parameter.`,
      });
    }
    level = join.level;
  }
  return level;
}
