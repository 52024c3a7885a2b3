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
