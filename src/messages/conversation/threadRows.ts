import type { DirectMessage } from '../../data/records';

type Arriving = Pick<DirectMessage, 'id'> & Partial<DirectMessage>;

/** By time, then by id: the same order on every screen. */
function inOrder(a: DirectMessage, b: DirectMessage) {
  const apart = Date.parse(a.created_at) - Date.parse(b.created_at);
  return apart || (a.id < b.id ? -1 : 1);
}

const isSame = (known: DirectMessage, next: Arriving) =>
  (Object.keys(next) as (keyof DirectMessage)[]).every((field) => known[field] === next[field]);

/**
 * Lays what arrives over what is known, whatever road it came by. A row told only in part is of use for a known one
 * alone. What did not change stays the same object.
 */
export function mergeRows(known: DirectMessage[], arriving: Arriving[]): DirectMessage[] {
  const rows = new Map(known.map((row) => [row.id, row]));
  for (const next of arriving) {
    const row = rows.get(next.id);
    if (next.deleted_at) rows.delete(next.id);
    else if (row) isSame(row, next) || rows.set(next.id, { ...row, ...next });
    else if (next.created_at && next.sender_id) rows.set(next.id, next as DirectMessage);
  }
  const merged = [...rows.values()].sort(inOrder);
  return merged.length === known.length && merged.every((row, at) => row === known[at]) ? known : merged;
}

/** Where the two stand, by what they have written: an answer accepts. */
export function requestOf(messages: Partial<DirectMessage>[], userId: string) {
  const mine = messages.filter(({ sender_id }) => sender_id === userId);
  const theirs = messages.filter(({ sender_id }) => sender_id !== userId);
  if (!messages.length) return 'none';
  if ((mine.length && theirs.length) || messages.some(({ request_accepted }) => request_accepted))
    return 'accepted';
  return mine.length ? 'pending' : 'incoming_request';
}
