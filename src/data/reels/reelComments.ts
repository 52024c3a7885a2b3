import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, callWrite } from '../../core/backend/requests';
import type { WithAuthorCard } from '../people/personCard';
import type { Insert, RpcResult } from '../records';

export type ReelComment = WithAuthorCard<RpcResult<'read_reel_comments'>[number]>;

export const ReelComments = {
  /** Returns the comments after a given one, newest first; undefined if the request fails. */
  read: (reelId: string, size: number, after?: ReelComment) =>
    callRead('ReelComments.read', () =>
      backendClient.rpc('read_reel_comments', {
        p_reel_id: reelId,
        p_limit: size,
        ...(after && { p_after_at: after.created_at, p_after_id: after.id }),
      }),
    ) as Promise<ReelComment[] | undefined>,

  add: (comment: Required<Pick<Insert<'reel_comments'>, 'id' | 'reel_id' | 'body'>>) =>
    callStore('ReelComments.add', () => backendClient.from('reel_comments').insert(comment), {
      newId: comment.id,
    }),

  /** Adds or removes a like; the database maintains the count. */
  like(commentId: string, userId: string, on: boolean) {
    const row = { comment_id: commentId, user_id: userId };
    const likes = backendClient.from('reel_comment_likes');
    return callWrite('ReelComments.like', () =>
      on
        ? likes.upsert(row, { onConflict: 'comment_id,user_id', ignoreDuplicates: true })
        : likes.delete().match(row),
    );
  },
};
