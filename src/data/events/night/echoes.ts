import { backendClient } from '../../../core/backend/backendClient';
import { AGAIN, callRead } from '../../../core/backend/requests';
import { storeOrReason } from '../../kit/refusal';
import { storedCount } from '../../kit/storedCount';
import type { WithCard } from '../../people/personCard';
import type { Answer, Row } from '../../records';

export type EchoOrder = 'top' | 'new';

/** A short public word about an event, or an answer to one. */
export type Echo = Omit<WithCard<Answer<'event_echoes'>[number]>, 'parent_id'> & {
  parent_id: string | null;
};

const LIKE_WAYS = { attemptsPerTier: 3, baseMs: 300 };

export const Echoes = {
  /** So many of them, the first ones of this order, and what they answer. */
  fetch: (eventId: string, order: EchoOrder, most: number) =>
    callRead('Echoes.fetch', () =>
      backendClient.rpc('event_echoes', { p_event_id: eventId, p_newest: order === 'new', p_limit: most }),
    ) as Promise<Echo[] | undefined>,

  post: (echo: Pick<Row<'echoes'>, 'id' | 'event_id' | 'user_id' | 'body' | 'parent_id'>) =>
    storeOrReason('Echoes.post', () => backendClient.from('echoes').insert(echo), {
      ...AGAIN,
      newId: echo.id,
    }),

  /** The database counts what it stores. */
  like: (echoId: string, on: boolean) =>
    storedCount(
      'Echoes.like',
      () => backendClient.rpc(on ? 'increment_echo_like' : 'decrement_echo_like', { p_echo_id: echoId }),
      LIKE_WAYS,
    ),
};
