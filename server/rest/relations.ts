/*
 * Finds out how a table in a selection is joined to the one around it, using the foreign keys in
 * the catalogue. Candidates come from keys that lead from the source to the target, from keys that
 * lead back, and from pairs of keys in a table between the two. Exactly one candidate must remain:
 * none or several end in an error, and the latter lists names that work as a hint.
 */
import { ApiError } from '../errors';
import type { Catalogue, ForeignKey, RowSource, Table } from './catalogue';
import { UnknownNameError } from './databaseErrors';
import type { SelectedJoin } from './query';

/**
 * One pair of columns that must be equal. A key over several columns gives several pairs.
 */
type ColumnPair = [own: string, other: string];

/** A way to join two tables. */
export interface Relation {
  /**
   * The constraint's name, or the join table's for a many-to-many relation. The error about
   * ambiguous relations offers it as a hint, so the search must accept it as one.
   */
  name: string;
  target: Table;
  toMany: boolean;
  pairs: ColumnPair[];
  /** The join table of a many-to-many relation. Its columns come second in `pairs` and first in `onward`. */
  through?: { table: string; onward: ColumnPair[] };
  /** Shown in the error about ambiguous relations. */
  cardinality: string;
  description: string;
}

/**
 * Pairs by position, so both lists must have the same order and length.
 */
const pairColumns = (ownColumns: string[], otherColumns: string[]): ColumnPair[] =>
  ownColumns.map((name, index) => [name, otherColumns[index]]);
const list = (names: string[]) => names.join(', ');

/**
 * The source holds the key, so each of its rows leads to one target row at most. Uniqueness
 * changes only the cardinality shown in errors, not `toMany`.
 */
function forwardRelation(catalogue: Catalogue, key: ForeignKey): Relation {
  const isUnique = coversUniqueKey(catalogue, key);
  return {
    name: key.name,
    target: catalogue.tables.get(key.target)!,
    toMany: false,
    pairs: pairColumns(key.columns, key.targetColumns),
    cardinality: isUnique ? 'one-to-one' : 'many-to-one',
    description: `${key.name} using ${key.table}(${list(key.columns)}) and ${key.target}(${list(key.targetColumns)})`,
  };
}

/**
 * The same key seen from the table it points to. Many rows may refer to one row, unless a unique
 * key prevents it.
 */
function backwardRelation(catalogue: Catalogue, key: ForeignKey): Relation {
  const isUnique = coversUniqueKey(catalogue, key);
  return {
    name: key.name,
    target: catalogue.tables.get(key.table)!,
    toMany: !isUnique,
    pairs: pairColumns(key.targetColumns, key.columns),
    cardinality: isUnique ? 'one-to-one' : 'one-to-many',
    description: `${key.name} using ${key.target}(${list(key.targetColumns)}) and ${key.table}(${list(key.columns)})`,
  };
}

/**
 * True if some unique key lies wholly within the foreign key's columns. With a foreign key on `(a,
 * b)`, a unique `a` is enough; with one on `a`, a unique `(a, b)` isn't, since several rows may
 * share the same `a`.
 */
const coversUniqueKey = (catalogue: Catalogue, key: ForeignKey) =>
  catalogue.tables
    .get(key.table)!
    .uniqueKeys.some((unique) => unique.every((name) => key.columns.includes(name)));

function* relationsThroughTables(catalogue: Catalogue, source: string, target: string, hint?: string) {
  for (const ownKey of catalogue.keys) {
    if (ownKey.target !== source) continue;
    for (const targetKey of catalogue.keys) {
      // Both keys must belong to the same table but be different ones, which matters when source
      // and target are the same table.
      if (targetKey.table !== ownKey.table || targetKey.target !== target || targetKey === ownKey) continue;
      const between = catalogue.tables.get(ownKey.table)!;
      // Only a table with the columns of both keys in its primary key counts as a join table. One
      // with the primary key `(post_id, tag_id)` does; one that has these columns but only `id` as
      // its primary key doesn't.
      const inKey = [...ownKey.columns, ...targetKey.columns].every((name) =>
        between.primaryKey.includes(name),
      );
      if (!inKey || (hint && hint !== between.name)) continue;
      // From posts to tags, `pairs` holds `id` with `post_id`, and `onward` holds `tag_id` with
      // `id`.
      yield {
        name: between.name,
        target: catalogue.tables.get(target)!,
        toMany: true,
        pairs: pairColumns(ownKey.targetColumns, ownKey.columns),
        through: { table: between.name, onward: pairColumns(targetKey.columns, targetKey.targetColumns) },
        cardinality: 'many-to-many',
        description: `${between.name} using ${ownKey.name}(${list(ownKey.columns)}) and ${targetKey.name}(${list(targetKey.columns)})`,
      } satisfies Relation;
    }
  }
}

/** Finds relations by the target's table name, or by the column or constraint of the foreign key. */
function candidateRelations(
  catalogue: Catalogue,
  source: string,
  { target, hint }: SelectedJoin,
): Relation[] {
  // A key over several columns can't be named by one of them, only by its constraint.
  const isColumn = (key: ForeignKey, name: string) => key.columns.length === 1 && key.columns[0] === name;
  const matchesHint = (key: ForeignKey) => !hint || hint === key.name || isColumn(key, hint);
  const relations: Relation[] = [];
  for (const key of catalogue.keys) {
    const isSelf = key.table === key.target;
    if (key.table === source) {
      // A key within one table fits in both directions. With a hint, the table name means the way
      // back: `employees!manager_id` finds those who refer to the row, while `manager_id` as the
      // target finds the row it refers to. Plain `employees` matches both and is ambiguous.
      const byTable = key.target === target && matchesHint(key) && !(isSelf && hint);
      // Naming the key itself works only from the table that holds it, and without a hint.
      const byKey = !hint && (key.name === target || isColumn(key, target));
      if (byTable || byKey) relations.push(forwardRelation(catalogue, key));
    }
    if (key.target === source && key.table === target && matchesHint(key))
      relations.push(backwardRelation(catalogue, key));
  }
  relations.push(...relationsThroughTables(catalogue, source, target, hint));
  return relations;
}

export function findRelation(catalogue: Catalogue, source: RowSource, join: SelectedJoin): Relation {
  // A source without a table, such as a function's plain value, has no foreign keys, so a join on
  // it ends in the error for a missing relation.
  const relations = source.table ? candidateRelations(catalogue, source.table.name, join) : [];
  if (relations.length === 1) return relations[0];
  const { target, hint } = join;
  if (relations.length === 0) {
    throw new UnknownNameError(400, {
      code: 'PGRST200',
      message: `Could not find a relationship between '${source.name}' and '${target}' in the schema cache`,
      details: `Searched for a foreign key relationship between '${source.name}' and '${target}'${
        hint ? ` using the hint '${hint}'` : ''
      } in the schema 'public', but no matches were found.`,
      hint: null,
    });
  }
  const hints = relations.map((relation) => `'${target}!${relation.name}'`).join(', ');
  throw new ApiError(300, {
    code: 'PGRST201',
    message: `Could not embed because more than one relationship was found for '${source.name}' and '${target}'`,
    details: relations.map(({ cardinality, description }) => ({
      cardinality,
      embedding: `${source.name} with ${target}`,
      relationship: description,
    })),
    hint: `Try changing '${target}' to one of the following: ${hints}. Find the desired relationship in the 'details' key.`,
  });
}
