import { backendClient } from '../../core/backend/backendClient';
import { isDuplicateId } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import { onSignOut } from '../../core/store/userSession';
import type { Insert } from '../records';

type Tables = Database['public']['Tables'];
type TableWithId = { [T in keyof Tables]: Tables[T]['Row'] extends { id: string } ? T : never }[keyof Tables];

/** All that went out under an id until one of it was answered: any of it may have arrived. */
const sent = new Map<string, Set<string>>();
onSignOut(() => sent.clear());

/**
 * Stores a new row under the id that the device gave it. What an earlier try brought there, with its answer lost, is this
 * row or, when something was changed since, gives way to it: what was said to be stored is what stands.
 */
export async function insertOnce<T extends TableWithId>(table: T, row: Insert<T> & { id: string }) {
  const { id } = row;
  // The client can't follow a table that is only known by its kind.
  const rows = () => backendClient.from(table as 'event_moments');
  const tries = (sent.get(id) ?? new Set()).add(JSON.stringify(row));
  sent.set(id, tries);
  let response = await rows().insert(row as never);
  if (isDuplicateId(response.error)) {
    if (tries.size === 1) return { error: null };
    const removed = await rows().delete().eq('id', id);
    if (removed.error) return removed;
    response = await rows().insert(row as never);
  }
  if (!response.error) sent.delete(id);
  return response;
}
