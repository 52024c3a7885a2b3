import type { PostgrestSingleResponse } from '@supabase/supabase-js';

/** What the request answers; the backend's error is raised as it is, for the caller to show. */
export async function dataOrThrow<T>(request: PromiseLike<PostgrestSingleResponse<T>>): Promise<T> {
  const { data, error } = await request;
  if (error) throw error;
  return data;
}
