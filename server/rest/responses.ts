import { ApiError } from '../errors';
import type { PipelineResult, PipelineStep } from '../pipeline';
import type { QueryLevel } from './levels';
import { MAX_ROWS, type SqlWriter } from './sql';

/** Options from the request's headers. */
export interface RequestPreferences {
  head: boolean;
  /** Return one object instead of a list. */
  single: boolean;
  stripNulls: boolean;
  count?: 'exact' | 'planned' | 'estimated';
  representation: boolean;
  minimal: boolean;
  missingDefault: boolean;
  duplicates?: 'merge' | 'ignore';
  /** Refuse to update or delete more rows than this. */
  maxAffected?: number;
}

/** Statements to run, and how to convert their results into a response. */
export interface RequestPlan {
  steps: PipelineStep[];
  readOnly?: boolean;
  /** Replaces the caller's statement timeout. */
  timeLimit?: string | null;
  status: number;
  offset?: number;
  isWrite?: boolean;
  /** Return the single value itself, not a list. */
  unwrapped?: boolean;
  /** Return no body. */
  empty?: boolean;
  /** Roll back if the request affects more rows than this. */
  maxAffected?: number;
}

export function parsePreferences(method: string, headers: Headers): RequestPreferences {
  const prefer = (headers.get('prefer') ?? '').split(',').map((preference) => preference.trim());
  const accept = headers.get('accept') ?? '*/*';
  if (!/\*\/\*|application\/(\*|json|vnd\.pgrst\.(object|array)(\+json)?)(?![\w.+-])/.test(accept)) {
    throw new ApiError(406, {
      code: 'PGRST107',
      message: `None of these media types are available: ${accept.slice(0, 200)}`,
      details: null,
      hint: null,
    });
  }
  const count = prefer.find((preference) => /^count=(exact|planned|estimated)$/.test(preference))?.slice(6);
  const maxAffected = prefer.find((preference) => /^max-affected=\d+$/.test(preference))?.slice(13);
  return {
    head: method === 'HEAD',
    single: accept.includes('application/vnd.pgrst.object'),
    stripNulls: accept.includes('nulls=stripped'),
    count: count as RequestPreferences['count'],
    representation: prefer.includes('return=representation'),
    minimal: prefer.includes('return=minimal'),
    missingDefault: prefer.includes('missing=default'),
    duplicates: prefer.includes('resolution=merge-duplicates')
      ? 'merge'
      : prefer.includes('resolution=ignore-duplicates')
        ? 'ignore'
        : undefined,
    // The hosted platform ignores the limit without strict handling.
    maxAffected: maxAffected && prefer.includes('handling=strict') ? Number(maxAffected) : undefined,
  };
}

/** More than any screen needs, and far below Node's maximum string length. */
const MAX_RESPONSE_BYTES = 100_000_000;

/**
 * Returns SQL that packs rows into one JSON text, with their number and, if requested, the total. A text that
 * is too large fails inside the database, which rolls back writes.
 */
export function packedRowsSql(
  rows: string,
  preferences: RequestPreferences,
  { item = 'r', total = 'null', prefix = '' } = {},
) {
  const list = `coalesce(json_agg(${item}), '[]')`;
  const body = preferences.head ? 'null' : preferences.stripNulls ? `json_strip_nulls(${list})` : list;
  const packed = `select (${body})::text as body, count(*) as rows, ${total} as total from (${rows}) r`;
  return `${prefix}select case when octet_length(a.body) <= ${MAX_RESPONSE_BYTES} or a.body is null then a.body
    else cast(cast('the answer is too large: ' || octet_length(a.body) as integer) as text) end, a.rows, a.total
    from (${packed}) a`;
}

/**
 * Returns SQL for the total number of rows. It counts them only if the total doesn't follow from the current
 * page.
 */
export function exactTotalSql(writer: SqlWriter, level: QueryLevel, from: string, maxCount?: number) {
  const limit = writer.bind(String(Math.min(level.limit ?? MAX_ROWS, MAX_ROWS)));
  const offset = writer.bind(String(level.offset ?? 0));
  const countQuery = countRowsSql(writer, level, from, maxCount);
  return `case when count(*) < ${limit}::bigint and (count(*) > 0 or ${offset}::bigint = 0)
    then ${offset}::bigint + count(*) else (${countQuery}) end`;
}

export function countRowsSql(writer: SqlWriter, level: QueryLevel, from: string, maxCount?: number) {
  const tests = writer.tests(level);
  const rows = `select 1 from ${from} ${level.alias}${tests.length ? ` where ${tests.join(' and ')}` : ''}`;
  return `select count(*) from (${rows}${maxCount ? ` limit ${maxCount}` : ''}) c`;
}

/** Returns the planner's row estimate, the second result of a plan. */
function plannerEstimate(result: PipelineResult | undefined): number | null {
  const plan = result?.rows[0]?.[0];
  return plan ? JSON.parse(plan)[0].Plan['Plan Rows'] : null;
}

/** Creates the response. Throws before the commit if the result doesn't match the request. */
export function createResponse(
  plan: RequestPlan,
  preferences: RequestPreferences,
  results: PipelineResult[],
): Response {
  const row = results[0].rows[0];
  const isPacked = row?.length === 3;
  const rows = isPacked ? Number(row[1]) : results[0].affected;
  if (plan.maxAffected !== undefined && rows > plan.maxAffected) {
    throw new ApiError(400, {
      code: 'PGRST124',
      message: 'Query result exceeds max-affected preference constraint',
      details: `The query affects ${rows} rows`,
      hint: null,
    });
  }
  const planned = plannerEstimate(results[1]);
  let total = isPacked && row[2] !== null ? Number(row[2]) : null;
  if (planned !== null) total = total === null || total > MAX_ROWS ? Math.max(planned, total ?? 0) : total;
  if (plan.isWrite && preferences.count) total ??= rows;

  const offset = plan.offset ?? 0;
  if (!plan.isWrite && planned === null && total !== null && offset > total) {
    throw new ApiError(416, {
      code: 'PGRST103',
      message: 'Requested range not satisfiable',
      details: `An offset of ${offset} was requested, but there are only ${total} rows.`,
      hint: null,
    });
  }
  const headers = new Headers({
    'content-range': `${rows > 0 && !plan.isWrite ? `${offset}-${offset + rows - 1}` : '*'}/${total ?? '*'}`,
  });
  if (plan.empty) return new Response(null, { status: plan.status, headers });

  const single = preferences.single && !plan.unwrapped;
  if (single && rows !== 1) {
    throw new ApiError(406, {
      code: 'PGRST116',
      message: 'Cannot coerce the result to a single JSON object',
      details: `The result contains ${rows} rows`,
      hint: null,
    });
  }
  const type = single ? 'application/vnd.pgrst.object+json' : 'application/json';
  headers.set('content-type', `${type}; charset=utf-8`);
  const isPartial = !plan.isWrite && !plan.unwrapped && total !== null && rows < total;
  const body = isPacked ? row[0] : null;
  return new Response(body && (single || plan.unwrapped) ? body.trim().slice(1, -1) : body, {
    status: plan.status === 200 && isPartial ? 206 : plan.status,
    headers,
  });
}
