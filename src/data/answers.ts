import type { PostgrestError } from '@supabase/supabase-js';
import { QueryCache } from './queryCache';

type Answer<D> = { data: D; error: null } | { data: null; error: PostgrestError };

/** The answer with its data made into what the app uses; an error stays as it is. */
export async function answerAs<D, T>(
  request: PromiseLike<{ data: D; error: PostgrestError | null; count?: number | null }>,
  make: (data: NonNullable<D>, count: number) => T | Promise<T>,
): Promise<Answer<T | null>> {
  const { data, error, count } = await request;
  if (error) return { data: null, error };
  return { data: data === null || data === undefined ? null : await make(data, count ?? 0), error: null };
}

/** The last way of a read: what was cached, however old. */
export const cachedAnswer =
  <T>(key: string) =>
  async (): Promise<Answer<T>> => {
    const data = QueryCache.getStale<T>(key);
    if (data === null) throw new Error(`nothing cached for ${key}`);
    return { data, error: null };
  };
