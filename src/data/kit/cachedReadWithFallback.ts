import type { PostgrestError } from '@supabase/supabase-js';
import { callRead } from '../../core/backend/requests';
import { dedupe, QueryCache } from './queryCache';

type QueryResponse<D> = { data: D; error: null } | { data: null; error: PostgrestError };

/** The answer with its data made into what the app uses; an error stays as it is. */
export async function mapResponse<D, T>(
  request: PromiseLike<{ data: D; error: PostgrestError | null; count?: number | null }>,
  make: (data: NonNullable<D>, count: number) => T | Promise<T>,
): Promise<QueryResponse<T | null>> {
  const { data, error, count } = await request;
  if (error) return { data: null, error };
  return { data: data === null || data === undefined ? null : await make(data, count ?? 0), error: null };
}

type Query<D> = () => Promise<QueryResponse<D>>;

/** On a crowded evening the backend finds no free connection to its database. */
const OVERLOAD_CODES = /^(PGRST0|53)/;

/**
 * Reads something whole, or else with fewer columns, which then show as "unknown" and "none". That is for a backend that
 * says no to all of it: what a line swallowed, or nobody had time for, is asked for whole again.
 */
export function withFewerColumns<D>(whole: Query<D>, ...fewer: Query<D>[]): Query<D>[] {
  let isRefused = false;
  const readWhole = async () => {
    const response = await whole();
    const code = response.error?.code;
    isRefused = !!code && !OVERLOAD_CODES.test(code);
    return response;
  };
  return [readWhole, ...fewer.map((way) => () => (isRefused ? way() : readWhole()))];
}

/**
 * A cached value that is read whole, or else with fewer columns; only the whole one is kept. When
 * neither can be read the expired copy is served; undefined means that there is none.
 */
export async function cachedReadWithFallback<T>(
  label: string,
  key: string,
  [whole, ...fewer]: Query<T | null>[],
  ttl?: number,
): Promise<T | null | undefined> {
  // The fresh read drops an expired copy, so that one is taken first.
  const stale = QueryCache.getStale<T>(key);
  const fresh = QueryCache.get<T>(key);
  if (fresh !== null) return fresh;
  let isWhole = false;
  const readWhole = async () => {
    const response = await whole();
    isWhole = !response.error;
    return response;
  };
  const value = await dedupe(
    key,
    () => callRead(label, withFewerColumns(readWhole, ...fewer)),
    (read) => {
      if (isWhole && read !== undefined && read !== null) QueryCache.set(key, read, ttl);
    },
    // What must be of this moment isn't in an answer that was asked for before.
    ttl !== 0,
  );
  return value === undefined ? (stale ?? undefined) : value;
}
