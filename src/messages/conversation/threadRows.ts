import type { DirectMessage } from '../../data/records';

export type Change = Pick<DirectMessage, 'id'> & Partial<DirectMessage>;

/** By time, then by id: the same order on every screen. Times are finer than the language's own. */
export function newestFirst(a: DirectMessage, b: DirectMessage) {
  const apart = Date.parse(b.created_at) - Date.parse(a.created_at);
  if (apart) return apart;
  const [one, other] = a.created_at === b.created_at ? [a.id, b.id] : [a.created_at, b.created_at];
  return one < other ? 1 : -1;
}

/** Where the two stand by what is stored between them. The backend marks all of it once they let each other in. */
export function requestOf(rows: Pick<DirectMessage, 'sender_id' | 'request_accepted'>[], userId: string) {
  if (!rows.length) return 'none';
  const mine = rows.filter(({ sender_id }) => sender_id === userId).length;
  if ((mine && mine < rows.length) || rows.some(({ request_accepted }) => request_accepted))
    return 'accepted';
  return mine ? 'pending' : 'incoming_request';
}
