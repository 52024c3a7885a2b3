import type { PostgrestError } from '@supabase/supabase-js';
import { callRead } from '../../core/backend/requests';

/** Maximum number of rows per response of the backend. */
const MAX_PAGE_SIZE = 1000;

/** Reads up to `maxRows` rows page by page; undefined if a request fails. */
export async function readAll<T>(
  label: string,
  maxRows: number,
  page: (from: number, to: number) => PromiseLike<{ data: T[] | null; error: PostgrestError | null }>,
): Promise<T[] | undefined> {
  const all: T[] = [];
  while (all.length < maxRows) {
    const size = Math.min(MAX_PAGE_SIZE, maxRows - all.length);
    const rows = await callRead(label, async () => {
      const { data, error } = await page(all.length, all.length + size - 1);
      if (error) throw error;
      return data ?? [];
    });
    if (!rows) return undefined;
    all.push(...rows);
    if (rows.length < size) break;
  }
  return all;
}
