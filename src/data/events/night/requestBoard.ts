import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callStore } from '../../../core/backend/requests';
import type { Row } from '../../records';
import type { RowChanges } from '../eventBroadcasts';

export type PulseRequest = Pick<
  Row<'pulse_requests'>,
  'id' | 'content' | 'vote_count' | 'is_live' | 'created_at'
>;
/** `is_voted` and `is_mine` are missing in broadcasts, which are the same for all viewers. */
type BoardRequest = PulseRequest & { is_voted?: boolean; is_mine?: boolean };

/** Number of requests with the most votes. */
const MAX_TOP_REQUESTS = 20;
/** Number of newest requests, included so that they can get votes at all. */
const MAX_NEW_REQUESTS = 5;

/**
 * Merges changed requests into the board. Returns null if requests that aren't loaded may now rank higher.
 */
export function mergeRequests(
  requests: BoardRequest[],
  changed: RowChanges<PulseRequest>,
): BoardRequest[] | null {
  const hasLostVotes = ({ id, vote_count }: BoardRequest) =>
    id in changed && (changed[id]?.vote_count ?? 0) < vote_count;
  if (requests.length >= MAX_TOP_REQUESTS && requests.some(hasLostVotes)) return null;
  const remaining = requests.flatMap((request) => {
    const now = request.id in changed ? changed[request.id] : request;
    return now ? [{ ...request, ...now }] : [];
  });
  const added = Object.values(changed).filter(
    (request) => request && !requests.some(({ id }) => id === request.id),
  );
  const all: BoardRequest[] = [...remaining, ...(added as PulseRequest[])];
  const last = all.sort((a, b) => (a.created_at < b.created_at ? 1 : -1)).slice(0, MAX_NEW_REQUESTS);
  return all
    .sort((a, b) => b.vote_count - a.vote_count)
    .filter((request, index) => index < MAX_TOP_REQUESTS || last.includes(request) || request.is_mine);
}

/** Requests of an event's guests, which others can vote for. */
export const RequestBoard = {
  /** Returns the top requests, the newest ones and the viewer's own, each with the viewer's vote. */
  fetch: (eventId: string): Promise<BoardRequest[] | undefined> =>
    callRead('RequestBoard.fetch', () =>
      backendClient.rpc('event_requests', { p_event_id: eventId, p_limit: MAX_TOP_REQUESTS }),
    ),

  /** Adds a request with its author's vote. */
  add: (request: Pick<Row<'pulse_requests'>, 'id' | 'event_id' | 'user_id' | 'content'>) =>
    callStore('RequestBoard.add', () => backendClient.from('pulse_requests').insert(request), {
      newId: request.id,
    }),

  vote: (requestId: string, userId: string) =>
    callStore('RequestBoard.vote', () =>
      backendClient.rpc('cast_pulse_vote', { p_request_id: requestId, p_user_id: userId }),
    ),
};
