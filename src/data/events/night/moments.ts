import { backendClient } from '../../../core/backend/backendClient';
import { callWrite, writeWithRetry } from '../../../core/backend/requests';
import { insertOnce } from '../../kit/insertOnce';
import type { WithAuthorCard } from '../../people/personCard';
import type { RpcResult } from '../../records';

export type Moment = WithAuthorCard<RpcResult<'moments_at'>[number]>;

interface NewMoment {
  /** Made on the device, so that sending it again stores it once. */
  id: string;
  event_id: string;
  media_url: string;
  media_type: 'image' | 'video';
  caption: string | null;
}

/** What people show of an event for a day. */
export const Moments = {
  post: (moment: NewMoment) =>
    writeWithRetry('Moments.post', () => insertOnce('event_moments', moment), { throwsRefusal: true }),

  /** Each showing, the same moment's too. */
  see: (ids: string[]) =>
    callWrite('Moments.see', () => backendClient.rpc('see_moments', { p_moment_ids: ids })),

  react: (moment_id: string, emoji: string) =>
    callWrite('Moments.react', () =>
      backendClient.from('event_moment_reactions').insert({ moment_id, emoji }),
    ),
};
