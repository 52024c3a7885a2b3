/*
 * Plans the call of a stored function as one SQL statement. The arguments are first separated from
 * the query parameters, because their names decide which overload is called. A function that
 * returns nothing gets a bare select; any other result is treated like a table named `called`, to
 * which the selection, filters, order and joins of the remaining parameters apply. A single
 * SqlWriter collects the bound values of the call, the rows and the total, so its values belong to
 * the finished text as a whole.
 */
import { ApiError } from '../errors';
import type { Argument, Catalogue, RowSource, StoredFunction } from './catalogue';
import type { Condition } from './conditions';
import { UnknownNameError } from './databaseErrors';
import { buildLevels, findJoin, type QueryLevel } from './levels';
import { parseQuery } from './query';
import { exactTotalSql, packedRowsSql, type RequestPlan, type RequestPreferences } from './responses';
import { quoteName, SqlWriter } from './sql';
import { parseJsonBody } from './writes';

/**
 * The sent arguments by name. Values from the URL are text already and are bound as they are;
 * values from a JSON body first go through valueText.
 */
type CallArguments = Map<string, { value: unknown; isText: boolean }>;

/**
 * Chooses an overload by argument names alone; types play no part. A candidate must know each sent
 * name, and each argument it requires must be sent. For `f(a, b)` with an optional `b`, sending
 * `a` fits, but sending only `b` or `a, c` doesn't. With no names sent, only candidates without
 * required arguments fit.
 */
function findFunction(catalogue: Catalogue, name: string, argumentNames: string[]): StoredFunction {
  const fitting = (catalogue.functions.get(name) ?? []).filter(
    (candidate) =>
      argumentNames.every((key) => candidate.arguments.some((argument) => argument.name === key)) &&
      candidate.arguments.every((argument) => argument.optional || argumentNames.includes(argument.name)),
  );
  if (fitting.length === 1) return fitting[0];
  const signature = `public.${name}${argumentNames.length ? `(${argumentNames.join(', ')})` : ' without parameters'}`;
  if (fitting.length > 1) {
    throw new ApiError(300, {
      code: 'PGRST203',
      message: `Could not choose the best candidate function between: ${signature}`,
      details: null,
      hint: 'Try renaming the parameters or the function itself in the database so function overloading can be resolved',
    });
  }
  // Unlike the ambiguous call above, this is a name missing from the catalogue, hence the separate
  // error class.
  throw new UnknownNameError(404, {
    code: 'PGRST202',
    message: `Could not find the function ${signature} in the schema cache`,
    details: `Searched for the function public.${name} ${
      argumentNames.length ? `with parameters ${argumentNames.join(', ')}` : 'without parameters'
    }, but no matches were found in the schema cache.`,
    hint: null,
  });
}

/** Converts a JSON value to the text format of a Postgres type. */
function valueText(value: unknown, type: string): string | null {
  // Must come before the JSON case: a JSON null is passed as an SQL null, not as the text `null`.
  if (value === null || value === undefined) return null;
  // Strings keep their quotes here, as JSON needs them, and a list stays a JSON list instead of
  // becoming a Postgres array.
  if (type === 'json' || type === 'jsonb') return JSON.stringify(value);
  if (Array.isArray(value) && type.endsWith('[]')) {
    const items = value.map((item) => {
      // Postgres has one array type for all dimensions, so an inner list keeps the full type:
      // `[[1,2],[3,null]]` as `integer[]` becomes `{{"1","2"},{"3",null}}`. In a `json[]`, an
      // inner list is itself an item and is converted as JSON below.
      if (Array.isArray(item) && !type.startsWith('json')) return valueText(item, type);
      const text = valueText(item, type.slice(0, -2));
      // Quotes keep commas and braces inside an item and tell the string `"null"` from a real
      // null, which stands without quotes.
      return text === null ? 'null' : `"${text.replace(/["\\]/g, '\\$&')}"`;
    });
    return `{${items.join(',')}}`;
  }
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

/**
 * Writes one argument in named notation, so that optional arguments can be left out wherever they
 * stand. A composite type is sent as JSON and unpacked into a record by Postgres. The argument
 * must be among the sent ones, which planFunctionCall ensures by filtering first.
 */
function argumentSql(writer: SqlWriter, { name, type, isComposite }: Argument, sentArguments: CallArguments) {
  const { value, isText } = sentArguments.get(name)!;
  const bound = writer.bind(isText ? (value as string) : valueText(value, isComposite ? 'json' : type));
  return `${quoteName(name)} => ${isComposite ? `json_populate_record(null::${type}, ${bound}::json)` : `${bound}::${type}`}`;
}

/**
 * Decides what is an argument and what is a query parameter. With POST the body holds the
 * arguments, and all URL parameters belong to the query. Otherwise both stand in the URL and are
 * told apart by name.
 */
function readArguments(
  catalogue: Catalogue,
  name: string,
  { method, body, parameters }: { method: string; body: string; parameters: [string, string][] },
): { callArguments: CallArguments; otherParameters: [string, string][] } {
  if (method === 'POST') {
    // A blank body is a call without arguments, not an error.
    const jsonBody = body.trim() ? parseJsonBody(body) : {};
    if (typeof jsonBody !== 'object' || jsonBody === null || Array.isArray(jsonBody)) {
      throw new ApiError(400, {
        code: 'PGRST102',
        message: 'Empty or invalid json',
        details: 'An object with the arguments expected.',
        hint: null,
      });
    }
    const sentArguments: CallArguments = new Map(
      Object.entries(jsonBody).map(([key, value]) => [key, { value, isText: false }]),
    );
    return { callArguments: sentArguments, otherParameters: parameters };
  }
  // Collects the names from all overloads, because the right one can be chosen only once the
  // arguments are known. For an unknown function the set is empty, and findFunction reports the
  // error later.
  const names = new Set(
    catalogue.functions
      .get(name)
      ?.flatMap((candidate) => candidate.arguments.map((argument) => argument.name)),
  );
  const sentArguments: CallArguments = new Map();
  const otherParameters: [string, string][] = [];
  for (const [key, value] of parameters) {
    // Only the first use of a name is the argument; a repeated one goes to the query. For a
    // function with the argument `a`, `a=1&a=gt.0` passes 1 and filters the result by `a > 0`.
    if (names.has(key) && !sentArguments.has(key)) sentArguments.set(key, { value, isText: true });
    else otherParameters.push([key, value]);
  }
  return { callArguments: sentArguments, otherParameters };
}

/** Describes a function's result as a source of rows. A single value becomes a row with one column. */
function sourceOf(catalogue: Catalogue, storedFunction: StoredFunction): RowSource & { isValue: boolean } {
  // A returned table that the catalogue doesn't list gives null, and the result is then described
  // by its outputs or as a single value. Without a table, findRelation finds nothing to join.
  const table = storedFunction.returnTable
    ? (catalogue.tables.get(storedFunction.returnTable) ?? null)
    : null;
  if (table) return { name: table.name, table, columns: table.columns, isValue: false };
  if (storedFunction.outputs.length > 0)
    return { name: storedFunction.name, table, columns: storedFunction.outputs, isValue: false };
  return {
    name: storedFunction.name,
    table,
    columns: [{ name: storedFunction.name, type: storedFunction.returnType }],
    isValue: true,
  };
}

const fieldNamesIn = (condition: Condition): string[] =>
  condition.kind === 'test' ? [condition.field.name] : condition.parts.flatMap(fieldNamesIn);

/**
 * Rejects filters and orders on columns that the call doesn't select, because they fail on the hosted
 * platform.
 */
function checkSelected(level: QueryLevel) {
  const selected = level.selected.map((item) => (item.kind === 'column' ? item.field.name : item.kind));
  if (!selected.length || selected.includes('all')) return;
  // An order by a joined table's column is left out, since that column needn't be selected at this
  // level.
  const ordered = level.order.flatMap(({ join, field }) => (join ? [] : field.name));
  for (const name of [...level.conditions.flatMap(fieldNamesIn), ...ordered]) {
    // A name may also be the label of a join instead of a selected column.
    if (selected.includes(name) || findJoin(level, name)) continue;
    throw new ApiError(400, {
      code: '42703',
      message: `column ${level.name}.${name} does not exist`,
      details: null,
      hint: 'A call is filtered and ordered by what is selected of it.',
    });
  }
}

export function planFunctionCall(
  catalogue: Catalogue,
  name: string,
  request: { method: string; body: string; parameters: [string, string][] },
  preferences: RequestPreferences,
): RequestPlan {
  const { callArguments, otherParameters } = readArguments(catalogue, name, request);
  const storedFunction = findFunction(catalogue, name, [...callArguments.keys()]);
  const { maxAffected } = preferences;
  // Checked before any SQL is written: the limit counts rows, which has a meaning only for a
  // function that returns a set.
  if (maxAffected !== undefined && !storedFunction.returnsSet) {
    throw new ApiError(400, {
      code: 'PGRST128',
      message:
        'Function must return SETOF or TABLE when max-affected preference is used with handling=strict',
      details: null,
      hint: null,
    });
  }
  const writer = new SqlWriter(catalogue);
  const source = sourceOf(catalogue, storedFunction);
  const passedArguments = storedFunction.arguments.filter((argument) => callArguments.has(argument.name));
  const call = `public.${quoteName(name)}(${passedArguments.map((argument) => argumentSql(writer, argument, callArguments)).join(', ')})`;
  // A POST call may write unless the function is marked as stable; calls by other methods run
  // read-only in any case.
  const readOnly = request.method !== 'POST' || storedFunction.isStable;
  const { timeLimit } = storedFunction;
  // There are no rows to select from, so the other parameters aren't parsed and the response has
  // no body.
  if (storedFunction.returnType === 'void' && !storedFunction.returnsSet) {
    return {
      steps: [{ text: `select ${call}`, values: writer.values }],
      readOnly,
      timeLimit,
      status: 204,
      empty: true,
    };
  }
  const level = buildLevels(catalogue, source, parseQuery(otherParameters));
  checkSelected(level);
  // A table's columns keep their own names. Other results are named here, so that a single value
  // gets the column name under which sourceOf lists it.
  const columns = source.table
    ? ''
    : `(${source.columns.map((column) => quoteName(column.name)).join(', ')})`;
  const prefix = `with called as (select * from ${call} as f${columns}) `;
  const rows = writer.rows(level, 'called');
  // For a value, the bare column is packed instead of the row: 5 gives `[5]`, not `[{"f":5}]`. If
  // the function returns no set, `unwrapped` makes createResponse cut off the brackets, which
  // leaves `5`.
  const item = source.isValue ? `r.${quoteName(name)}` : 'r';
  const total = preferences.count ? exactTotalSql(writer, level, 'called') : 'null';
  return {
    steps: [{ text: packedRowsSql(rows, preferences, { item, total, prefix }), values: writer.values }],
    readOnly,
    timeLimit,
    status: 200,
    offset: level.offset,
    unwrapped: !storedFunction.returnsSet,
    empty: preferences.head || preferences.minimal,
    maxAffected,
  };
}
