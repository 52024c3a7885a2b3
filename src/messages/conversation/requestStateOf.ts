import type { DirectMessage } from '../../data/records';

/**
 * Derives the request state from the stored messages. Accepting a request sets `request_accepted` on all of
 * them.
 */
export function requestStateOf(
  rows: Pick<DirectMessage, 'sender_id' | 'request_accepted'>[],
  userId: string,
) {
  if (!rows.length) return 'none';
  const mine = rows.filter(({ sender_id }) => sender_id === userId).length;
  if ((mine && mine < rows.length) || rows.some(({ request_accepted }) => request_accepted))
    return 'accepted';
  return mine ? 'pending' : 'incoming_request';
}
