import { backendClient } from '../../../core/backend/backendClient';
import { callStore, callWrite } from '../../../core/backend/requests';
import { insertOnce } from '../../kit/insertOnce';
import type { WithAuthorCard } from '../../people/personCard';
import type { RpcResult } from '../../records';

export type Moment = WithAuthorCard<RpcResult<'moments_at'>[number]>;

interface NewMoment {
  /** Generated on the device, so that a retry doesn't create a duplicate. */
  id: string;
  event_id: string;
  media_url: string;
  media_type: 'image' | 'video';
  caption: string | null;
}

/** Photos and videos of an event that are visible for one day. */
export const Moments = {
  post: (moment: NewMoment) => callStore('Moments.post', () => insertOnce('event_moments', moment)),

  /** Records each view, including repeated views of the same moment. */
  see: (ids: string[]) =>
    callWrite('Moments.see', () => backendClient.rpc('see_moments', { p_moment_ids: ids }), { attempts: 1 }),

  react: (moment_id: string, emoji: string) =>
    callWrite(
      'Moments.react',
      () => backendClient.from('event_moment_reactions').insert({ moment_id, emoji }),
      { attempts: 1 },
    ),
};
