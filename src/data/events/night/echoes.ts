import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callStore } from '../../../core/backend/requests';
import type { WithAuthorCard } from '../../people/personCard';
import type { Row, RpcResult } from '../../records';

export type EchoOrder = 'top' | 'new';

/** A short public comment on an event, or a reply to one. */
export type Echo = Omit<WithAuthorCard<RpcResult<'event_echoes'>[number]>, 'parent_id'> & {
  parent_id: string | null;
};

export const Echoes = {
  /** Returns the first `limit` Echoes in this order, and the ones they reply to. */
  fetch: (eventId: string, order: EchoOrder, limit: number) =>
    callRead('Echoes.fetch', () =>
      backendClient.rpc('event_echoes', { p_event_id: eventId, p_newest: order === 'new', p_limit: limit }),
    ) as Promise<Echo[] | undefined>,

  post: (echo: Pick<Row<'echoes'>, 'id' | 'event_id' | 'user_id' | 'body' | 'parent_id'>) =>
    callStore('Echoes.post', () => backendClient.from('echoes').insert(echo), { newId: echo.id }),

  /** Adds or removes a like and returns the new like count. */
  like: (echoId: string, on: boolean) =>
    callStore('Echoes.like', () =>
      backendClient.rpc(on ? 'increment_echo_like' : 'decrement_echo_like', { p_echo_id: echoId }),
    ),
};
