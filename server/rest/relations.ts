import { ApiError } from '../errors';
import type { Catalogue, ForeignKey, Source, Table } from './catalogue';
import { UnknownName } from './problems';
import type { SelectedJoin } from './query';

type Pair = [own: string, other: string];

/** One way from the rows of a table to those of another. */
export interface Relation {
  name: string;
  target: Table;
  toMany: boolean;
  pairs: Pair[];
  /** The table in between; its columns stand second in `pairs` and first in `onward`. */
  through?: { table: string; onward: Pair[] };
  /** For the message that asks to choose. */
  cardinality: string;
  description: string;
}

const zip = (own: string[], other: string[]): Pair[] => own.map((name, place) => [name, other[place]]);
const list = (names: string[]) => names.join(', ');

function forward(catalogue: Catalogue, key: ForeignKey): Relation {
  const isUnique = coversUniqueKey(catalogue, key);
  return {
    name: key.name,
    target: catalogue.tables.get(key.target)!,
    toMany: false,
    pairs: zip(key.columns, key.targetColumns),
    cardinality: isUnique ? 'one-to-one' : 'many-to-one',
    description: `${key.name} using ${key.table}(${list(key.columns)}) and ${key.target}(${list(key.targetColumns)})`,
  };
}

function backward(catalogue: Catalogue, key: ForeignKey): Relation {
  const isUnique = coversUniqueKey(catalogue, key);
  return {
    name: key.name,
    target: catalogue.tables.get(key.table)!,
    toMany: !isUnique,
    pairs: zip(key.targetColumns, key.columns),
    cardinality: isUnique ? 'one-to-one' : 'one-to-many',
    description: `${key.name} using ${key.target}(${list(key.targetColumns)}) and ${key.table}(${list(key.columns)})`,
  };
}

const coversUniqueKey = (catalogue: Catalogue, key: ForeignKey) =>
  catalogue.tables
    .get(key.table)!
    .uniqueKeys.some((unique) => unique.every((name) => key.columns.includes(name)));

function* throughTables(catalogue: Catalogue, source: string, target: string, hint?: string) {
  for (const own of catalogue.keys) {
    if (own.target !== source) continue;
    for (const other of catalogue.keys) {
      if (other.table !== own.table || other.target !== target || other === own) continue;
      const between = catalogue.tables.get(own.table)!;
      const inKey = [...own.columns, ...other.columns].every((name) => between.primaryKey.includes(name));
      if (!inKey || (hint && hint !== between.name)) continue;
      yield {
        name: between.name,
        target: catalogue.tables.get(target)!,
        toMany: true,
        pairs: zip(own.targetColumns, own.columns),
        through: { table: between.name, onward: zip(other.columns, other.targetColumns) },
        cardinality: 'many-to-many',
        description: `${between.name} using ${own.name}(${list(own.columns)}) and ${other.name}(${list(other.columns)})`,
      } satisfies Relation;
    }
  }
}

/** A joined thing is named by its table, or by the column or constraint that leads there. */
function candidates(catalogue: Catalogue, source: string, { target, hint }: SelectedJoin): Relation[] {
  const isColumn = (key: ForeignKey, name: string) => key.columns.length === 1 && key.columns[0] === name;
  const isMeant = (key: ForeignKey) => !hint || hint === key.name || isColumn(key, hint);
  const found: Relation[] = [];
  for (const key of catalogue.keys) {
    const isSelf = key.table === key.target;
    if (key.table === source) {
      const byTable = key.target === target && isMeant(key) && !(isSelf && hint);
      const byKey = !hint && (key.name === target || isColumn(key, target));
      if (byTable || byKey) found.push(forward(catalogue, key));
    }
    if (key.target === source && key.table === target && isMeant(key)) found.push(backward(catalogue, key));
  }
  found.push(...throughTables(catalogue, source, target, hint));
  return found;
}

export function findRelation(catalogue: Catalogue, source: Source, join: SelectedJoin): Relation {
  const found = source.table ? candidates(catalogue, source.table.name, join) : [];
  if (found.length === 1) return found[0];
  const { target, hint } = join;
  if (found.length === 0) {
    throw new UnknownName(400, {
      code: 'PGRST200',
      message: `Could not find a relationship between '${source.name}' and '${target}' in the schema cache`,
      details: `Searched for a foreign key relationship between '${source.name}' and '${target}'${
        hint ? ` using the hint '${hint}'` : ''
      } in the schema 'public', but no matches were found.`,
      hint: null,
    });
  }
  const ways = found.map((relation) => `'${target}!${relation.name}'`).join(', ');
  throw new ApiError(300, {
    code: 'PGRST201',
    message: `Could not embed because more than one relationship was found for '${source.name}' and '${target}'`,
    details: found.map(({ cardinality, description }) => ({
      cardinality,
      embedding: `${source.name} with ${target}`,
      relationship: description,
    })),
    hint: `Try changing '${target}' to one of the following: ${ways}. Find the desired relationship in the 'details' key.`,
  });
}
