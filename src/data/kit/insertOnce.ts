import { backendClient } from '../../core/backend/backendClient';
import { isDuplicateId } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import { onSignOut } from '../../core/store/userSession';
import type { Insert } from '../records';

type Tables = Database['public']['Tables'];
type TableWithId = { [T in keyof Tables]: Tables[T]['Row'] extends { id: string } ? T : never }[keyof Tables];

/** All versions of a row that were sent under an ID without a response. Any of them may have been stored. */
const sent = new Map<string, Set<string>>();
onSignOut(() => sent.clear());

/**
 * Inserts a row under its client-generated ID. If an earlier attempt was stored, the row is kept, or replaced
 * if it has changed since.
 */
export async function insertOnce<T extends TableWithId>(table: T, row: Insert<T> & { id: string }) {
  const { id } = row;
  // TypeScript can't resolve the client's types for a generic table name.
  const rows = () => backendClient.from(table as 'event_moments');
  const attempts = (sent.get(id) ?? new Set()).add(JSON.stringify(row));
  sent.set(id, attempts);
  let response = await rows().insert(row as never);
  if (isDuplicateId(response.error)) {
    if (attempts.size === 1) return { error: null };
    const removed = await rows().delete().eq('id', id);
    if (removed.error) return removed;
    response = await rows().insert(row as never);
  }
  if (!response.error) sent.delete(id);
  return response;
}
