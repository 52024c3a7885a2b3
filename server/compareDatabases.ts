/*
 * Reduces each of two databases to a map from names to texts and lists the names whose texts
 * differ. For each database, a first query finds the tables to read, and a second one, built from
 * that result, joins the catalog query with one select per table. Every branch yields a name and a
 * text, so structure, rights and rows are compared in the same way, as plain strings. Rows and
 * aggregated lists are sorted, since equal content has to give equal strings.
 */
import { query } from './cluster';

/** Describes everything that the SQL files create, as text that doesn't depend on the order of the statements. */
const CATALOG_QUERY = `
  with own as (
    select oid, nspname from pg_namespace where nspname !~ '^pg_' and nspname <> 'information_schema'
  ), relations as (
    select c.*, c.oid::regclass::text as name from pg_class c join own on own.oid = c.relnamespace
    where c.relkind in ('r', 'p', 'v', 'm', 'S')
  ), columns as (
    select r.name || '.' || a.attname as name, r.name as relation, a.*, pg_get_expr(d.adbin, d.adrelid) as value
    from relations r join pg_attribute a on a.attrelid = r.oid and a.attnum > 0 and not a.attisdropped and r.relkind <> 'S'
    left join pg_attrdef d on (d.adrelid, d.adnum) = (a.attrelid, a.attnum)
  ), rights (kind, oid, acl) as (
    select 'schema ' || nspname, oid, coalesce(nspacl, acldefault('n', nspowner)) from pg_namespace where oid in (select oid from own)
    union all select 'relation ' || name, oid, coalesce(relacl, acldefault(case relkind when 'S' then 's' else 'r' end::"char", relowner)) from relations
    union all select 'column ' || name, attrelid, attacl from columns
    union all select 'function ' || oid::regprocedure, oid, coalesce(proacl, acldefault('f', proowner)) from pg_proc
    where pronamespace in (select oid from own)
  )
  select 'rights on ' || kind as name, string_agg(right_::text, ' ' order by right_::text) as text from rights, unnest(acl) right_
  group by kind
  union all select 'columns of ' || relation, string_agg(attname, ', ' order by attnum) from columns group by relation
  union all select 'column ' || name, concat_ws(' ', format_type(atttypid, atttypmod), attcollation::regcollation, attidentity, attgenerated,
    case when attnotnull then 'not null' end, value) from columns
  union all select 'relation ' || name, concat_ws(' ', relkind, relpersistence, relrowsecurity, relforcerowsecurity, relreplident,
    reloptions::text, obj_description(oid, 'pg_class'), case when relkind in ('v', 'm') then pg_get_viewdef(oid) end) from relations
  union all select format('constraint %s on %s', conname, conrelid::regclass), pg_get_constraintdef(oid) from pg_constraint
    where connamespace in (select oid from own) and conrelid <> 0
  union all select 'index ' || indexrelid::regclass, pg_get_indexdef(indexrelid) from pg_index where indrelid in (select oid from relations)
  union all select format('trigger %s on %s', tgname, tgrelid::regclass), tgenabled::text || pg_get_triggerdef(oid) from pg_trigger
    where not tgisinternal and tgrelid in (select oid from relations)
  union all select format('policy %s on %s.%s', policyname, schemaname, tablename), to_jsonb(p)::text from pg_policies p
  union all select 'function ' || oid::regprocedure, pg_get_functiondef(oid) from pg_proc
    where pronamespace in (select oid from own) and prokind in ('f', 'p')
  union all select 'type ' || enumtypid::regtype, string_agg(enumlabel, ', ' order by enumsortorder) from pg_enum group by enumtypid
  union all select 'publication ' || pubname, string_agg(format('%s.%s (%s)', schemaname, tablename, attnames), ', ' order by schemaname, tablename)
    from pg_publication_tables group by pubname
  union all select 'extension ' || extname, extnamespace::regnamespace::text from pg_extension`;

/** Columns whose default is random or a time have other values in each database. */
const TABLES_QUERY = `
  select c.oid::regclass::text as name, array(
    select a.attname::text from pg_attribute a
    where a.attrelid = c.oid and a.atthasdef and a.atttypid in ('uuid'::regtype, 'timestamptz'::regtype)) as generated
  from pg_class c
  where c.relkind = 'r' and c.relnamespace in ('app'::regnamespace, 'public'::regnamespace, 'storage'::regnamespace)
    and c.oid <> 'app.secrets'::regclass -- random`;

/**
 * The two queries run in order, because the text of the second depends on the table names from the
 * first. A table without rows still gets an entry, with null as its text, since jsonb_agg over no
 * rows gives null.
 */
async function describeDatabase(url: string): Promise<Map<string, string>> {
  const { rows: tables } = await query(url, TABLES_QUERY);
  // Sorting the rows before aggregating makes their physical order irrelevant, while duplicate
  // rows still count. The array of generated columns is joined with commas: `id` and `created_at`
  // give the key list '{id,created_at}', and an empty array gives '{}', which removes nothing. The
  // cast to text is needed because the branches of a union must agree in type.
  const contents = tables.map(
    ({ name, generated }) =>
      `select 'rows of ${name}', (select jsonb_agg(line order by line)::text
       from (select to_jsonb(stored_row) - '{${generated}}'::text[] as line from ${name} stored_row) lines)`,
  );
  // A single statement reads the rows of all tables from one snapshot, even if another session
  // writes meanwhile. A union takes its column names from the first branch, so the catalog query,
  // which names them `name` and `text`, has to stay in front.
  const { rows } = await query(url, [CATALOG_QUERY, ...contents].join(' union all '));
  return new Map(rows.map(({ name, text }) => [name, text]));
}

/** Returns the names of the objects, rights and rows in which two databases differ. */
export async function compareDatabases(from: string, to: string): Promise<string[]> {
  const [old, wanted] = await Promise.all([describeDatabase(from), describeDatabase(to)]);
  // Keys of both sides are needed to find what just one database has. There `get` returns
  // undefined, which differs from any text and also from the null of an empty table.
  const names = new Set([...old.keys(), ...wanted.keys()]);
  return [...names].filter((name) => old.get(name) !== wanted.get(name)).sort();
}
