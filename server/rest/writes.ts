/*
 * Plans an insert, update or delete as one SQL statement whose request values are bound through
 * the given writer. The body travels as JSON text and Postgres unpacks it with column types from
 * the catalogue, so the code here checks just its shape and its names. If the client wants the
 * rows back, the write moves into a "with written" clause and the query for the response reads
 * from there. That query is built first, because building it fills level.used, from which the
 * returning list is made.
 */
import { ApiError } from '../errors';
import type { Column, Table } from './catalogue';
import { UnknownNameError } from './databaseErrors';
import type { QueryLevel } from './levels';
import type { ParsedQuery } from './query';
import { packedRowsSql, type RequestPlan, type RequestPreferences } from './responses';
import { quoteName, type SqlWriter, tableSql } from './sql';

const invalidBody = (details: string) =>
  new ApiError(400, { code: 'PGRST102', message: 'Empty or invalid json', details, hint: null });

const isObject = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value);

export function parseJsonBody(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw invalidBody('The body is no JSON.');
  }
}

function columnsOf(table: Table, names: string[]): Column[] {
  // The result follows the order of the names. The error type matters: it makes the request
  // handler refresh the catalogue and try once more, in case the column is new.
  return names.map((name) => {
    const column = table.columns.find((candidate) => candidate.name === name);
    if (column) return column;
    throw new UnknownNameError(400, {
      code: 'PGRST204',
      message: `Could not find the '${name}' column of '${table.name}' in the schema cache`,
      details: null,
      hint: null,
    });
  });
}

const recordDefinition = (columns: Column[]) =>
  `r(${columns.map((column) => `${quoteName(column.name)} ${column.type}`).join(', ')})`;

function insert(
  writer: SqlWriter,
  table: Table,
  query: ParsedQuery,
  text: string,
  preferences: RequestPreferences,
) {
  const body = parseJsonBody(text);
  const rows = (Array.isArray(body) ? body : [body]) as Record<string, unknown>[];
  if (!rows.every(isObject)) throw invalidBody('An object or a list of objects expected.');
  // Without a columns parameter, the first row decides the columns and the others must have the
  // same keys in whatever order. With the parameter, the keys aren't compared, and those outside
  // the list are ignored by the record definition.
  const names = query.columns ?? Object.keys(rows[0] ?? {});
  if (!query.columns && rows.some((row) => Object.keys(row).sort().join() !== [...names].sort().join())) {
    throw new ApiError(400, {
      code: 'PGRST102',
      message: 'All object keys must match',
      details: null,
      hint: null,
    });
  }
  const into = `insert into ${tableSql(table)} as t0`;
  if (names.length === 0 && rows.length === 1) return `${into} default values`;
  // SQL has no insert with an empty column list, so the table's first column stands in for several
  // empty objects. An empty list takes this way too and inserts no row.
  const columns = names.length ? columnsOf(table, names) : table.columns.slice(0, 1);
  // The original text is bound, not the parsed rows, because JSON.parse would round large numbers:
  // 9007199254740993 would arrive as 9007199254740992.
  const list = writer.bind(Array.isArray(body) ? text : `[${text}]`);
  const values = columns.map((column) => {
    const value = `r.${quoteName(column.name)}`;
    if (!preferences.missingDefault || !column.default) return value;
    // A missing key gives an SQL null and takes the default, while an explicit JSON null is not an
    // SQL null here and stays null in the row.
    return `case when (e -> ${writer.bind(column.name)}::text) is null then ${column.default} else ${value} end`;
  });
  const from = preferences.missingDefault
    ? `json_array_elements(${list}::json) e, json_to_record(e) as ${recordDefinition(columns)}`
    : `json_to_recordset(${list}::json) as ${recordDefinition(columns)}`;
  const target = columns.map((column) => quoteName(column.name)).join(', ');
  return `${into} (${target}) select ${values.join(', ')} from ${from}${conflict(table, query, columns, preferences)}`;
}

function conflict(table: Table, query: ParsedQuery, columns: Column[], { duplicates }: RequestPreferences) {
  const names = query.onConflict ?? table.primaryKey;
  if (!duplicates || names.length === 0) return '';
  const key = columnsOf(table, names).map((column) => quoteName(column.name));
  // The name excluded stands for the row that couldn't be inserted, so the existing row takes over
  // the sent columns and keeps its others.
  const changes = columns.map(({ name }) => `${quoteName(name)} = excluded.${quoteName(name)}`);
  const conflictAction = duplicates === 'ignore' ? 'nothing' : `update set ${changes.join(', ')}`;
  return ` on conflict (${key.join(', ')}) do ${conflictAction}`;
}

function update(writer: SqlWriter, table: Table, level: QueryLevel, text: string) {
  const body = parseJsonBody(text);
  if (!isObject(body)) throw invalidBody('An object expected.');
  const columns = columnsOf(table, Object.keys(body as object));
  // An empty object changes nothing. Returning null before the filter check means that such a
  // request succeeds even without a filter.
  if (columns.length === 0) return null;
  const changes = columns.map(({ name }) => `${quoteName(name)} = r.${quoteName(name)}`);
  const from = `json_to_record(${writer.bind(text)}::json) as ${recordDefinition(columns)}`;
  // The filters are written with level.alias, so the top level must have the alias t0 used here.
  return `update ${tableSql(table)} t0 set ${changes.join(', ')} from ${from}${whereClause(writer, level, 'UPDATE')}`;
}

/**
 * Returns the WHERE clause. Throws without a filter, so that a forgotten one never changes the whole table.
 */
function whereClause(writer: SqlWriter, level: QueryLevel, verb: string) {
  // Inner joins count as filters too, because tests() includes them.
  const tests = writer.tests(level);
  if (tests.length > 0) return ` where ${tests.join(' and ')}`;
  throw new ApiError(400, {
    code: '21000',
    message: `${verb} requires a WHERE clause`,
    details: null,
    hint: null,
  });
}

/** Plans an insert, upsert, update or delete, with the changed rows if requested. */
export function planWrite(
  writer: SqlWriter,
  table: Table,
  level: QueryLevel,
  query: ParsedQuery,
  request: { method: string; body: string },
  preferences: RequestPreferences,
): RequestPlan {
  const { method, body } = request;
  // The requested limit and offset shape the returned rows alone and don't restrict which rows are
  // written.
  const rows = preferences.representation
    ? writer.rows(level, 'written', { stored: true, limit: Number.POSITIVE_INFINITY })
    : null;
  const returned = level.used.has('*') ? ['t0.*'] : [...level.used].map((name) => `t0.${quoteName(name)}`);
  const write =
    method === 'POST'
      ? insert(writer, table, query, body, preferences)
      : method === 'PATCH'
        ? update(writer, table, level, body)
        : `delete from ${tableSql(table)} t0${whereClause(writer, level, 'DELETE')}`;
  const status = method === 'POST' ? 201 : rows ? 200 : 204;
  // Values already bound for the unused rows query are left out, as this constant statement has no
  // placeholders.
  if (!write) return { steps: [{ text: `select '[]', 0, 0` }], status, isWrite: true, empty: !rows };
  const maxAffected = method === 'POST' ? undefined : preferences.maxAffected;
  if (!rows) {
    const steps = [{ text: write, values: writer.values }];
    return { steps, status, isWrite: true, empty: true, maxAffected };
  }
  // A returning list can't be empty, so it falls back to 1 when the response reads no column.
  const prefix = `with written as (${write} returning ${returned.join(', ') || '1'}) `;
  const total = preferences.count ? '(select count(*) from written)' : 'null';
  return {
    steps: [{ text: packedRowsSql(rows, preferences, { total, prefix }), values: writer.values }],
    status,
    isWrite: true,
    maxAffected,
  };
}
