/*
 * Reads the tables, foreign keys, functions and types of the `public` schema from the Postgres
 * system catalogue and keeps them for lookups by name. One query returns everything as JSON in the
 * shape of `CatalogueData`, which `Catalogue` turns into maps. `CatalogueCache` holds the promise
 * of the latest read, so simultaneous requests share it, and replaces it when `refresh` is called.
 * A change to the types here needs the same change in the query, because the parsed JSON isn't
 * checked.
 */
import type { Database } from '../database';

/**
 * An identity column has the `nextval` call of its sequence as its default. Only `generated
 * always` identities count as generated; those declared `by default` accept a value from the
 * client.
 */
export interface Column {
  name: string;
  /** SQL name with schema where needed: 'text', 'integer[]', 'public.mood'. */
  type: string;
  /**
   * Tells only that the column is `not null`. A column with a default is required in this sense
   * too, although an insert may omit it.
   */
  required: boolean;
  /** The default as SQL, or null. */
  default: string | null;
  /** The database generates the value and refuses any other. */
  generated: boolean;
}

export interface Table {
  name: string;
  /**
   * True for materialized views as well. Partitioned and foreign tables count as tables.
   */
  isView: boolean;
  columns: Column[];
  /**
   * Column names in key order, empty if there is no primary key, as with views.
   */
  primaryKey: string[];
  /**
   * Includes the primary key. Partial indexes and indexes on expressions are left out, since they
   * don't make the plain columns unique for all rows, and so are columns that an index merely
   * includes.
   */
  uniqueKeys: string[][];
}

/**
 * `columns[i]` refers to `targetColumns[i]`, so both lists must keep their order. Both tables are
 * in `public`, and the copies of a key that Postgres creates for partitions are skipped.
 */
export interface ForeignKey {
  name: string;
  table: string;
  columns: string[];
  target: string;
  targetColumns: string[];
}

export interface Argument {
  /**
   * Empty for an unnamed argument.
   */
  name: string;
  type: string;
  /**
   * Postgres allows defaults only at the end of the argument list: with 3 arguments and 1 default,
   * only places above 2 are optional, which is the third.
   */
  optional: boolean;
  isComposite: boolean;
}

/**
 * Covers plain functions only: no procedures, aggregates or triggers, and none that belong to an
 * extension. Overloads appear as separate entries with the same name.
 */
export interface StoredFunction {
  name: string;
  /**
   * Input arguments only, including `inout` and variadic ones; pure outputs are listed below.
   */
  arguments: Argument[];
  /** Named columns of the result: those of `returns table (…)` and out parameters. */
  outputs: { name: string; type: string }[];
  returnsSet: boolean;
  /** Declared `stable` or `immutable`, so it changes nothing. */
  isStable: boolean;
  /** The function's own statement timeout, if it sets one. */
  timeLimit: string | null;
  returnType: string;
  /** The table whose row type the function returns. */
  returnTable: string | null;
}

export interface CatalogueData {
  tables: Table[];
  keys: ForeignKey[];
  functions: StoredFunction[];
  /**
   * The values are in the enum's own sort order, not alphabetical.
   */
  enums: { name: string; values: string[] }[];
  /** Types that a column may be cast to, with their SQL names. */
  types: Record<string, string>;
}

/**
 * The `with ordinality` numbering keeps key columns and arguments in their declared order, which
 * the catalogue stores as arrays. `json_agg` gives null when there are no rows, so `coalesce`
 * supplies an empty list wherever the result may be empty. Dropped columns stay in `pg_attribute`
 * and have to be filtered out, as do system columns, whose numbers are negative. Array types,
 * whose names start with an underscore, are left out of the types.
 */
const CATALOGUE_QUERY = `
with unique_keys as (
  select i.indrelid, i.indisprimary, json_agg(a.attname order by n) as names
  from pg_index i, unnest(i.indkey::int2[]) with ordinality u(num, n), pg_attribute a
  where i.indisunique and i.indpred is null and i.indexprs is null and n <= i.indnkeyatts
    and a.attrelid = i.indrelid and a.attnum = u.num
  group by i.indexrelid, i.indrelid, i.indisprimary
)
select json_build_object(
  'tables', (
    select coalesce(json_agg(json_build_object(
      'name', c.relname,
      'isView', c.relkind in ('v', 'm'),
      'columns', (
        select coalesce(json_agg(json_build_object(
          'name', a.attname,
          'type', format_type(a.atttypid, a.atttypmod),
          'required', a.attnotnull,
          'default', case
            when a.attidentity <> '' then format('nextval(%L::regclass)', pg_get_serial_sequence(c.oid::regclass::text, a.attname))
            when a.attgenerated = '' then pg_get_expr(d.adbin, d.adrelid) end,
          'generated', a.attgenerated <> '' or a.attidentity = 'a'
        ) order by a.attnum), '[]')
        from pg_attribute a left join pg_attrdef d on d.adrelid = a.attrelid and d.adnum = a.attnum
        where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped),
      'primaryKey', coalesce((select names from unique_keys u where u.indrelid = c.oid and u.indisprimary), '[]'),
      'uniqueKeys', (select coalesce(json_agg(names), '[]') from unique_keys u where u.indrelid = c.oid)
    ) order by c.relname), '[]')
    from pg_class c
    where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'p', 'v', 'm', 'f')),
  'keys', (
    select coalesce(json_agg(json_build_object(
      'name', k.conname,
      'table', t.relname,
      'columns', (select json_agg(a.attname order by n) from unnest(k.conkey) with ordinality u(num, n)
                  join pg_attribute a on a.attrelid = k.conrelid and a.attnum = u.num),
      'target', f.relname,
      'targetColumns', (select json_agg(a.attname order by n) from unnest(k.confkey) with ordinality u(num, n)
                        join pg_attribute a on a.attrelid = k.confrelid and a.attnum = u.num)
    ) order by t.relname, k.conname), '[]')
    from pg_constraint k join pg_class t on t.oid = k.conrelid join pg_class f on f.oid = k.confrelid
    where k.contype = 'f' and k.conparentid = 0
      and t.relnamespace = 'public'::regnamespace and f.relnamespace = 'public'::regnamespace),
  'functions', (
    select coalesce(json_agg(json_build_object(
      'name', p.proname,
      'arguments', (
        select coalesce(json_agg(json_build_object(
          'name', coalesce(a.name, ''),
          'type', format_type(a.type, null),
          'optional', a.place > p.pronargs - p.pronargdefaults,
          'isComposite', t.typtype = 'c'
        ) order by a.place), '[]')
        from (
          select u.type, p.proargnames[u.n] as name, row_number() over (order by u.n) as place
          from unnest(coalesce(p.proallargtypes, p.proargtypes::oid[])) with ordinality u(type, n)
          where coalesce(p.proargmodes[u.n], 'i') in ('i', 'b', 'v')
        ) a join pg_type t on t.oid = a.type),
      'outputs', (
        select coalesce(json_agg(json_build_object(
          'name', p.proargnames[n], 'type', format_type(u.type, null)) order by n), '[]')
        from unnest(p.proallargtypes) with ordinality u(type, n)
        where p.proargmodes[n] in ('o', 'b', 't')),
      'returnsSet', p.proretset,
      'isStable', p.provolatile <> 'v',
      'timeLimit', (select split_part(c, '=', 2) from unnest(p.proconfig) c where c like 'statement_timeout=%'),
      'returnType', format_type(p.prorettype, null),
      'returnTable', (select c.relname from pg_type t join pg_class c on c.oid = t.typrelid
                      where t.oid = p.prorettype and c.relnamespace = 'public'::regnamespace)
    ) order by p.proname), '[]')
    from pg_proc p
    where p.pronamespace = 'public'::regnamespace and p.prokind = 'f'
      and p.prorettype not in ('trigger'::regtype, 'event_trigger'::regtype)
      and not exists (select 1 from pg_depend d where d.objid = p.oid and d.deptype = 'e')),
  'enums', (
    select coalesce(json_agg(json_build_object('name', t.typname, 'values',
      (select json_agg(e.enumlabel order by e.enumsortorder) from pg_enum e where e.enumtypid = t.oid)
    ) order by t.typname), '[]')
    from pg_type t where t.typnamespace = 'public'::regnamespace and t.typtype = 'e'),
  'types', (
    select json_object_agg(t.typname, format_type(t.oid, null))
    from pg_type t
    where t.typnamespace in ('pg_catalog'::regnamespace, 'public'::regnamespace)
      and t.typtype in ('b', 'e', 'd', 'r') and t.typname !~ '^_')
)::text as catalogue`;

export async function readCatalogue(database: Database): Promise<CatalogueData> {
  // The setting is local to the transaction, so the connection returns to its usual search path
  // afterwards. Both queries must therefore run on the same client inside it.
  return database.transaction(async (client) => {
    // With an empty search path, Postgres returns all names outside pg_catalog with their schema.
    await client.query(`select set_config('search_path', '', true)`);
    return JSON.parse((await client.query(CATALOGUE_QUERY)).rows[0].catalogue);
  });
}

/** A source of rows: a table or a set-returning function. */
export interface RowSource {
  name: string;
  /**
   * Null if the rows come from a function and not from a table.
   */
  table: Table | null;
  /**
   * Name and type are all that a function's outputs have in common with table columns.
   */
  columns: Pick<Column, 'name' | 'type'>[];
}

export const tableSource = (table: Table): RowSource => ({ name: table.name, table, columns: table.columns });

/** Tables and functions of the REST API, by name. */
export class Catalogue {
  readonly tables: Map<string, Table>;
  readonly keys: ForeignKey[];
  /**
   * A list for each name, because Postgres functions can be overloaded.
   */
  readonly functions = new Map<string, StoredFunction[]>();
  readonly types: Map<string, string>;

  constructor(data: CatalogueData) {
    this.tables = new Map(data.tables.map((table) => [table.name, table]));
    this.keys = data.keys;
    // The aliases come last and win over a database type of the same name. Postgres's short names,
    // such as `int4` for `integer`, come from the catalogue itself.
    this.types = new Map(Object.entries({ ...data.types, ...TYPE_ALIASES }));
    for (const item of data.functions) {
      this.functions.set(item.name, [...(this.functions.get(item.name) ?? []), item]);
    }
  }
}

const TYPE_ALIASES = {
  int: 'integer',
  integer: 'integer',
  bigint: 'bigint',
  smallint: 'smallint',
  real: 'real',
  float: 'double precision',
  decimal: 'numeric',
  boolean: 'boolean',
  string: 'text',
};

/** Caches the catalogue and reads it again when a request uses an unknown name. */
export class CatalogueCache {
  /**
   * Holds the promise and not its result, so that requests during a read wait for it instead of
   * starting another.
   */
  private current?: Promise<Catalogue>;
  /**
   * Set only while a refresh waits for its turn to read.
   */
  private next?: Promise<Catalogue>;

  constructor(private readonly database: Database) {}

  async get(): Promise<Catalogue> {
    this.current ??= this.read();
    return this.current;
  }

  /** Callers that arrive before a read has started share it. */
  async refresh(): Promise<Catalogue> {
    // A running read may have missed a table that was just created, so it is waited for but not
    // reused. Two callers during read 1 share read 2; one that comes during read 2 gets read 3.
    // The `await` yields even without a current read, so `next` is assigned before it is cleared.
    // A failure of the earlier read is ignored here, as its own callers get the error.
    this.next ??= (async () => {
      await this.current?.catch(() => {});
      this.next = undefined;
      // Until this point `get` returns the previous catalogue; from here on it waits for the new
      // one.
      this.current = this.read();
      return this.current;
    })();
    return this.next;
  }

  private read() {
    const reading = readCatalogue(this.database).then((data) => new Catalogue(data));
    // Forgets a failed read so that the next `get` tries again. The comparison protects a newer
    // read that has already taken its place. Callers still see the error, because they hold
    // `reading` itself.
    reading.catch(() => {
      if (this.current === reading) this.current = undefined;
    });
    return reading;
  }
}
