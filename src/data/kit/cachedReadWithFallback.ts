import type { PostgrestError } from '@supabase/supabase-js';
import { callRead } from '../../core/backend/requests';
import { dedupe, QueryCache } from './queryCache';

type QueryResponse<D> = { data: D; error: null } | { data: null; error: PostgrestError };

/** Converts the data of a response and passes errors through. */
export async function mapResponse<D, T>(
  request: PromiseLike<{ data: D; error: PostgrestError | null; count?: number | null }>,
  make: (data: NonNullable<D>, count: number) => T | Promise<T>,
): Promise<QueryResponse<T | null>> {
  const { data, error, count } = await request;
  if (error) return { data: null, error };
  return { data: data === null || data === undefined ? null : await make(data, count ?? 0), error: null };
}

type Query<D> = () => Promise<QueryResponse<D>>;

/** Errors of an overloaded backend without free database connections. */
const OVERLOAD_CODES = /^(PGRST0|53)/;

/**
 * Returns queries to try in order: all columns first, then fewer ones. The reduced queries only run if the
 * backend rejects the full one; after network errors and overload, the full one is repeated.
 */
export function withFewerColumns<D>(fullQuery: Query<D>, ...fewer: Query<D>[]): Query<D>[] {
  let isRefused = false;
  const readAllColumns = async () => {
    const response = await fullQuery();
    const code = response.error?.code;
    isRefused = !!code && !OVERLOAD_CODES.test(code);
    return response;
  };
  return [
    readAllColumns,
    ...fewer.map((fallbackQuery) => () => (isRefused ? fallbackQuery() : readAllColumns())),
  ];
}

/**
 * Reads a cached value, with fewer columns if the full query is rejected. Only complete results are cached.
 * If everything fails, returns the expired copy or undefined.
 */
export async function cachedReadWithFallback<T>(
  label: string,
  key: string,
  [fullQuery, ...fewer]: Query<T | null>[],
  ttl?: number,
): Promise<T | null | undefined> {
  // `get` deletes an expired copy, so read the stale one first.
  const stale = QueryCache.getStale<T>(key);
  const fresh = QueryCache.get<T>(key);
  if (fresh !== null) return fresh;
  let isWhole = false;
  const readAllColumns = async () => {
    const response = await fullQuery();
    isWhole = !response.error;
    return response;
  };
  const value = await dedupe(
    key,
    () => callRead(label, withFewerColumns(readAllColumns, ...fewer), { attempts: 3 }),
    (read) => {
      if (isWhole && read !== undefined && read !== null) QueryCache.set(key, read, ttl);
    },
    // Without caching, the result must be current, so don't share a request that is already running.
    ttl !== 0,
  );
  return value === undefined ? (stale ?? undefined) : value;
}
