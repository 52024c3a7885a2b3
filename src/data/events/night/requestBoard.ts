import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import { storeOrReason } from '../../kit/refusal';
import { storedCount } from '../../kit/storedCount';
import type { Row } from '../../records';
import type { ChangedRows } from '../eventNews';

export type PulseRequest = Pick<
  Row<'pulse_requests'>,
  'id' | 'content' | 'vote_count' | 'is_live' | 'created_at'
>;
/** What others change is told without what it is to the viewer. */
type BoardRequest = PulseRequest & { is_voted?: boolean; is_mine?: boolean };

/** So many of those with the most votes, */
const MOST = 20;
/** and of the last ones, which nobody could vote up unseen. */
const LAST = 5;
const WAYS = { attemptsPerTier: 2 };

/** What is asked for, with what changed of it; null where others, unread so far, may come up instead. */
export function boardWith(known: BoardRequest[], changed: ChangedRows<PulseRequest>): BoardRequest[] | null {
  const hasFallen = ({ id, vote_count }: BoardRequest) =>
    id in changed && (changed[id]?.vote_count ?? 0) < vote_count;
  if (known.length >= MOST && known.some(hasFallen)) return null;
  const kept = known.flatMap((one) => {
    const now = one.id in changed ? changed[one.id] : one;
    return now ? [{ ...one, ...now }] : [];
  });
  const added = Object.values(changed).filter((one) => one && !known.some(({ id }) => id === one.id));
  const all: BoardRequest[] = [...kept, ...(added as PulseRequest[])];
  const last = all.sort((a, b) => (a.created_at < b.created_at ? 1 : -1)).slice(0, LAST);
  return all
    .sort((a, b) => b.vote_count - a.vote_count)
    .filter((one, at) => at < MOST || last.includes(one) || one.is_mine);
}

/** What people ask for at an event, and vote up. */
export const RequestBoard = {
  /** Those with the most votes, the last ones and the viewer's own, each with the own vote, if there is one. */
  fetch: (eventId: string): Promise<BoardRequest[] | undefined> =>
    callRead('RequestBoard.fetch', () =>
      backendClient.rpc('event_requests', { p_event_id: eventId, p_limit: MOST }),
    ),

  /** It begins with its author's own vote. */
  add: (request: Pick<Row<'pulse_requests'>, 'id' | 'event_id' | 'user_id' | 'content'>) =>
    storeOrReason('RequestBoard.add', () => backendClient.from('pulse_requests').insert(request), {
      ...WAYS,
      baseMs: 400,
      newId: request.id,
    }),

  vote: (requestId: string, userId: string) =>
    storedCount(
      'RequestBoard.vote',
      () => backendClient.rpc('cast_pulse_vote', { p_request_id: requestId, p_user_id: userId }),
      { ...WAYS, baseMs: 300 },
    ),
};
