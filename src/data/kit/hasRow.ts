import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import type { Row } from '../records';

/** Whether there is such a row that the viewer may see; undefined when that could not be read. */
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
