import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import type { Row } from '../records';
import { hasRow } from './hasRow';

/** Deletes a row. Returns true also if it was already gone, for example after a lost response. */
export const removeRow = async <T extends keyof Database['public']['Tables']>(
  label: string,
  table: T,
  match: Partial<Row<T>>,
): Promise<boolean> => {
  const isRemoved = await callWrite(label, () =>
    backendClient
      .from(table as 'follows')
      .delete()
      .match(match)
      .select('id'),
  );
  return isRemoved || (await hasRow(label, table, match)) === false;
};
