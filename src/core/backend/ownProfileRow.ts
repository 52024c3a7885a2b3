import { createTaskQueue } from '../createTaskQueue';
import { backendClient } from './backendClient';
import { callRead } from './requests';
import type { Database } from './schema';

type ProfileRow = Database['public']['Tables']['profiles']['Row'];

const REUSE_MS = 3000;
let lastRead: { userId: string; at: number; row: Promise<ProfileRow | null | undefined> } | null = null;

/** The signed-in person's whole row: null when there is none yet, undefined when it could not be read. */
export function readOwnProfileRow(userId: string) {
  const row: Promise<ProfileRow | null | undefined> = callRead('readOwnRow', [
    () => backendClient.rpc('my_profile').eq('id', userId).maybeSingle(),
  ]);
  lastRead = { userId, at: Date.now(), row };
  return row;
}

/** The row as somebody asked for it a moment ago: at the start, several want to know it at once. */
export const recentOwnProfileRow = (userId: string) =>
  lastRead?.userId === userId && Date.now() - lastRead.at < REUSE_MS ? lastRead.row : null;

/** Whoever signs out may have changed it on the way. */
export const clearOwnProfileRow = () => {
  lastRead = null;
};

/** The last edit that was stored late from here, and the last of another device before it. */
let lastDelayedEdit = { at: 0, before: 0 };
const enqueue = createTaskQueue();

/**
 * For choices that had to wait for a connection: `store` hears when another device had its last word on the row. What this
 * one stores late, one after the other, is no such word. Undefined when the row could not be read.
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
