import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import type { Row } from '../records';

/** Returns whether the viewer can see such a row; undefined if the request fails. */
export async function hasRow<T extends keyof Database['public']['Tables']>(
  label: string,
  table: T,
  match: Partial<Row<T>>,
): Promise<boolean | undefined> {
  const row = await callRead(label, () =>
    backendClient
      .from(table as 'follows')
      .select('id')
      .match(match)
      .maybeSingle(),
  );
  return row === undefined ? undefined : row !== null;
}
