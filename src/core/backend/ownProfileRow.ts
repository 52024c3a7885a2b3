import { createTaskQueue } from '../createTaskQueue';
import { backendClient } from './backendClient';
import { callRead } from './requests';
import type { Database } from './schema';

type ProfileRow = Database['public']['Tables']['profiles']['Row'];

const REUSE_MS = 3000;
let lastRead: { userId: string; at: number; row: Promise<ProfileRow | null | undefined> } | null = null;

/** Returns the signed-in user's whole profile row: null if there is none yet, undefined if reading failed. */
export function readOwnProfileRow(userId: string) {
  const row: Promise<ProfileRow | null | undefined> = callRead(
    'readOwnProfileRow',
    () => backendClient.rpc('my_profile').eq('id', userId).maybeSingle(),
    { attempts: 2 },
  );
  lastRead = { userId, at: Date.now(), row };
  return row;
}

/** Returns the row if it was read moments ago, else null. At startup several components need it at once. */
export const recentOwnProfileRow = (userId: string) =>
  lastRead?.userId === userId && Date.now() - lastRead.at < REUSE_MS ? lastRead.row : null;

/** Clears the cached row, because signing out may have changed it. */
export const clearOwnProfileRow = () => {
  lastRead = null;
};

/** Time of this device's last delayed edit, and of the last edit by another device before it. */
let lastDelayedEdit = { at: 0, before: 0 };
const enqueue = createTaskQueue();

/**
 * Stores an edit that had to wait for a connection. `store` receives the time of the last edit by another
 * device, so that it can drop outdated changes. Returns undefined if the row can't be read.
 */
export const sendDelayedEdit = <T>(
  userId: string,
  store: (row: ProfileRow, editedAt: number) => Promise<T>,
) =>
  enqueue(async () => {
    const row = await readOwnProfileRow(userId);
    if (!row) return undefined;
    const editedAt = Date.parse(row.updated_at);
    const editedByOtherAt = editedAt === lastDelayedEdit.at ? lastDelayedEdit.before : editedAt;
    const result = await store(row, editedByOtherAt);
    const newRow = result && (await readOwnProfileRow(userId));
    if (newRow) lastDelayedEdit = { at: Date.parse(newRow.updated_at), before: editedByOtherAt };
    return result;
  });
