import { oneByOne } from '../oneByOne';
import { backendClient } from './backendClient';
import { callRead } from './requests';
import type { Database } from './schema';

type OwnRow = Database['public']['Tables']['profiles']['Row'];

const RECENT_MS = 3000;
let last: { userId: string; at: number; row: Promise<OwnRow | null | undefined> } | null = null;

/** The signed-in person's whole row: null when there is none yet, undefined when it could not be read. */
export function readOwnRow(userId: string) {
  const row: Promise<OwnRow | null | undefined> = callRead('readOwnRow', [
    () => backendClient.rpc('my_profile').eq('id', userId).maybeSingle(),
  ]);
  last = { userId, at: Date.now(), row };
  return row;
}

/** The row as somebody asked for it a moment ago: at the start, several want to know it at once. */
export const recentOwnRow = (userId: string) =>
  last?.userId === userId && Date.now() - last.at < RECENT_MS ? last.row : null;

/** Whoever signs out may have changed it on the way. */
export const forgetOwnRow = () => {
  last = null;
};

/** The last edit that was stored late from here, and the last of another device before it. */
let late = { at: 0, before: 0 };
const inTurn = oneByOne();

/**
 * For choices that had to wait for a connection: `store` hears when another device had its last word on the row. What this
 * one stores late, one after the other, is no such word. Undefined when the row could not be read.
 */
export const storeLate = <T>(userId: string, store: (row: OwnRow, editedAt: number) => Promise<T>) =>
  inTurn(async () => {
    const row = await readOwnRow(userId);
    if (!row) return undefined;
    const at = Date.parse(row.updated_at);
    const before = at === late.at ? late.before : at;
    const stored = await store(row, before);
    const now = stored && (await readOwnRow(userId));
    if (now) late = { at: Date.parse(now.updated_at), before };
    return stored;
  });
