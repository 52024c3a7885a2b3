import type { PostgrestSingleResponse } from '@supabase/supabase-js';

/**
 * Returns the data of a response, or throws the backend's error unchanged. Only for functions that must throw:
 * others use `callRead` and `callStore`.
 */
export async function dataOrThrow<T>(request: PromiseLike<PostgrestSingleResponse<T>>): Promise<T> {
  const { data, error } = await request;
  if (error) throw error;
  return data;
}
