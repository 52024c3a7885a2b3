/*
 * Answers REST requests for tables and functions by turning each one into SQL steps, which the
 * database runs together with the caller's identity. The handler reads the request once, and
 * planRequest, which runs no SQL itself, picks the steps from the path, the method and the
 * catalogue. When a name turns out to be unknown, the handler refreshes the cached catalogue and
 * plans the same request again, so planning must not change the request. Errors from that part go
 * through toApiError with the caller's role, while a bad path, schema header or preference throws
 * earlier.
 */
import { getConnInfo } from '@hono/node-server/conninfo';
import { Hono } from 'hono';
import type { BackendContext } from '../app';
import { callerOf } from '../callers';
import { ApiError } from '../errors';
import { type Catalogue, CatalogueCache, tableSource } from './catalogue';
import { toApiError, UnknownNameError } from './databaseErrors';
import { planFunctionCall } from './functions';
import { buildLevels } from './levels';
import { parseQuery } from './query';
import {
  countRowsSql,
  createResponse,
  exactTotalSql,
  packedRowsSql,
  parsePreferences,
  type RequestPlan,
  type RequestPreferences,
} from './responses';
import { MAX_ROWS, SqlWriter, tableSql } from './sql';
import { planWrite } from './writes';

interface RestRequest {
  method: string;
  path: string[];
  parameters: [string, string][];
  body: string;
}

/** Tables and functions of the public schema, compatible with the PostgREST client. */
export function restRoutes({ settings, database }: BackendContext) {
  const catalogue = new CatalogueCache(database);

  return new Hono().all('*', async (context) => {
    const { method, headers, url } = context.req.raw;
    const { address } = getConnInfo(context).remote;
    const { pathname, searchParams } = new URL(url);
    const caller = { ...(await callerOf(settings.jwtSecret, headers)), address, path: pathname };
    // The body is read here once, as a request stream can't be read again and a second attempt
    // needs the same text. Methods other than POST and PATCH get an empty body.
    const request: RestRequest = {
      method,
      path: pathParts(pathname),
      parameters: [...searchParams],
      body: method === 'POST' || method === 'PATCH' ? await context.req.text() : '',
    };
    if (request.path.length === 0) return context.json({});
    checkSchema(headers);
    const preferences = parsePreferences(method, headers);

    const attempt = async (currentCatalogue: Catalogue) => {
      const { steps, readOnly, timeLimit, ...plan } = planRequest(currentCatalogue, request, preferences);
      const finish = (results: Parameters<typeof createResponse>[2]) =>
        createResponse(plan as RequestPlan, preferences, results);
      // Reads never set mayUndo. A maximum of 0 affected rows counts as a limit too, hence the
      // comparison with undefined.
      return database.ask(caller, steps, finish, {
        readOnly,
        timeLimit,
        mayUndo: !readOnly && (preferences.single || plan.maxAffected !== undefined),
      });
    };
    try {
      const currentCatalogue = await catalogue.get();
      return await attempt(currentCatalogue).catch(async (error) => {
        // 42P01 and 42703 are the Postgres codes for an undefined table and an undefined column.
        // The second attempt has no such handler, so a name that is still unknown ends as an error
        // instead of a loop.
        if (!isCatalogueOutdated(error)) throw error;
        return attempt(await catalogue.refresh());
      });
    } catch (error) {
      throw toApiError(error, caller.role);
    }
  });
}

/**
 * Returns whether a name is missing in the catalogue or the database, because the schema may have changed.
 */
const isCatalogueOutdated = (error: unknown) =>
  error instanceof UnknownNameError || ['42P01', '42703'].includes((error as { code?: string }).code ?? '');

function pathParts(pathname: string) {
  try {
    // "/rest/v1/events/" splits into "", "rest", "v1", "events" and "", of which "events" remains.
    // Decoding comes after splitting, so an encoded slash stays inside its name. A malformed
    // escape such as %zz throws and becomes the 400 below.
    return pathname.split('/').slice(3).filter(Boolean).map(decodeURIComponent);
  } catch {
    throw new ApiError(400, { code: 'PGRST125', message: 'Invalid path specified in request URL' });
  }
}

function checkSchema(headers: Headers) {
  const schema = headers.get('content-profile') ?? headers.get('accept-profile') ?? 'public';
  if (schema === 'public') return;
  throw new ApiError(406, {
    code: 'PGRST106',
    message: `Invalid schema: ${schema.slice(0, 100)}`,
    details: null,
    hint: 'Only the following schemas are exposed: public',
  });
}

function planRequest(
  catalogue: Catalogue,
  request: RestRequest,
  preferences: RequestPreferences,
): RequestPlan {
  const { method, path, parameters } = request;
  const isRead = method === 'GET' || method === 'HEAD';
  const isCall = path.length === 2 && path[0] === 'rpc';
  if (!isCall && path.length !== 1) {
    throw new ApiError(404, { code: 'PGRST125', message: 'Invalid path specified in request URL' });
  }
  // POST is accepted for tables and functions, PATCH and DELETE for tables alone. PUT, for
  // example, ends here with 405.
  if (!isRead && method !== 'POST' && (isCall || (method !== 'PATCH' && method !== 'DELETE'))) {
    throw new ApiError(405, { code: 'PGRST117', message: `Unsupported HTTP method: ${method}` });
  }
  if (isCall) return planFunctionCall(catalogue, path[1], request, preferences);

  const table = catalogue.tables.get(path[0]);
  if (!table) {
    throw new UnknownNameError(404, {
      code: 'PGRST205',
      message: `Could not find the table 'public.${path[0]}' in the schema cache`,
      details: null,
      hint: null,
    });
  }
  const query = parseQuery(parameters);
  const level = buildLevels(catalogue, tableSource(table), query);
  const writer = new SqlWriter(catalogue);
  if (!isRead) return planWrite(writer, table, level, query, request, preferences);

  const from = tableSql(table);
  const rows = writer.rows(level, from);
  // An estimated count gets a bound of 1001, one above the row limit, so that a larger table can
  // be told from one with exactly 1000 rows.
  const total =
    preferences.count === 'exact'
      ? exactTotalSql(writer, level, from)
      : preferences.count === 'estimated'
        ? exactTotalSql(writer, level, from, MAX_ROWS + 1)
        : 'null';
  const steps = [{ text: packedRowsSql(rows, preferences, { total }), values: writer.values }];
  if (preferences.count && preferences.count !== 'exact') {
    // The explain step is a statement of its own, so its placeholders must start again at $1 with
    // their own values. Selecting 1 instead of count(*) makes the planner estimate the matching
    // rows; an aggregate would be estimated as one row.
    const planner = new SqlWriter(catalogue);
    const all = countRowsSql(planner, level, from).replace('count(*)', '1');
    steps.push({ text: `explain (format json) ${all}`, values: planner.values });
  }
  return { steps, readOnly: true, status: 200, offset: level.offset, empty: preferences.head };
}
