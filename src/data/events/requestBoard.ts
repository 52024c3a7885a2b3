import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import type { Row } from '../records';

export type PulseRequest = Pick<Row<'pulse_requests'>, 'id' | 'content' | 'vote_count' | 'is_live'>;
type Read = PulseRequest & { pulse_votes?: { user_id: string }[] };

const REQUEST = 'id, content, vote_count, is_live';
const MOST = 20;
const WAYS = { attemptsPerTier: 2 };

/** What people ask for at an event, and vote up. */
export const RequestBoard = {
  /** Those with the most votes, each with the own vote, if there is one. */
  fetch(eventId: string, userId: string | null): Promise<Read[] | undefined> {
    const ask = <C extends string>(columns: C) =>
      backendClient
        .from('pulse_requests')
        .select(columns)
        .eq('event_id', eventId)
        .order('vote_count', { ascending: false })
        .order('created_at')
        .limit(MOST);
    return callRead<{ data: Read[]; error: null }>(
      'RequestBoard.fetch',
      async () =>
        (await (userId ? ask(`${REQUEST}, pulse_votes(user_id)`) : ask(REQUEST))) as unknown as {
          data: Read[];
          error: null;
        },
    );
  },

  /** It begins with its author's own vote. */
  add: (request: Pick<Row<'pulse_requests'>, 'id' | 'event_id' | 'user_id' | 'content'>) =>
    callWrite('RequestBoard.add', [() => backendClient.from('pulse_requests').insert(request)], {
      ...WAYS,
      baseMs: 400,
      newId: request.id,
    }),

  vote: (requestId: string, userId: string) =>
    callWrite(
      'RequestBoard.vote',
      [() => backendClient.rpc('cast_pulse_vote', { p_request_id: requestId, p_user_id: userId })],
      { ...WAYS, baseMs: 300 },
    ),
};
