import { backendClient } from '../../../core/backend/backendClient';
import { dataOrThrow } from '../../kit/dataOrThrow';
import type { WithAuthorCard } from '../../people/personCard';
import type { RpcResult } from '../../records';

type CityEcho = WithAuthorCard<RpcResult<'city_echoes'>[number]>;

const read = (args: { p_id?: string; p_parent_id?: string; p_limit?: number; p_offset?: number }) =>
  dataOrThrow(backendClient.rpc('city_echoes', args)) as Promise<CityEcho[]>;

async function post(echo: { user_id: string; body: string; parent_id?: string }): Promise<CityEcho> {
  const { id } = await dataOrThrow(
    backendClient
      .from('echoes')
      .insert({ ...echo, event_id: null })
      .select('id')
      .single(),
  );
  return (await read({ p_id: id }))[0];
}

/** Echoes of the whole city, without an event. All methods throw backend errors. */
export const PulseFeedManager = {
  fetchPulseFeed: (page = 0, size = 20) => read({ p_limit: size, p_offset: page * size }),
  postPulseEcho: (userId: string, body: string) => post({ user_id: userId, body }),
  fetchReplies: (postId: string) => read({ p_parent_id: postId }),
  postReply: (userId: string, postId: string, body: string) =>
    post({ user_id: userId, parent_id: postId, body }),
};
