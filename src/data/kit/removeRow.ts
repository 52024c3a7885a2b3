import { backendClient } from '../../core/backend/backendClient';
import { writeWithRetry } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import type { Row } from '../records';
import { hasRow } from './hasRow';

/**
 * Removes a row, and answers whether it is gone: also when an earlier try had arrived with its answer lost, or somebody
 * else was quicker.
 */
export const removeRow = async <T extends keyof Database['public']['Tables']>(
  label: string,
  table: T,
  match: Partial<Row<T>>,
): Promise<boolean> => {
  const isRemoved = await writeWithRetry(label, () =>
    backendClient
      .from(table as 'follows')
      .delete()
      .match(match)
      .select('id'),
  );
  return isRemoved || (await hasRow(label, table, match)) === false;
};
