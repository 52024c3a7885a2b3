import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';
import { rateContent } from '../events/contentRating';
import { invalidate } from '../kit/invalidate';
import { readAll } from '../kit/readAll';

const MAX_REELS = 3000;

/**
 * Returns all reels of the signed-in user that aren't deleted, newest first; undefined if the request fails.
 */
export const readOwnReels = () =>
  readAll('readOwnReels', MAX_REELS, (from, to) =>
    backendClient.rpc('own_reels', { p_offset: from, p_limit: to - from + 1 }),
  );

/** Deletes a reel. Returns false if it still exists. The database allows this only for its author. */
export async function deleteReel(id: string) {
  const deleted = await callWrite(`deleteReel:${id}`, () =>
    backendClient.from('reels').update({ is_deleted: true }).eq('id', id).select('id'),
  );
  if (deleted) invalidate('reel');
  return deleted;
}

/** Stores the caption and the age rating, which depends on it. */
export const saveReelCaption = (id: string, caption: string) =>
  callWrite(`saveReelCaption:${id}`, () =>
    backendClient
      .from('reels')
      .update({ caption, min_age: rateContent(caption).minAge })
      .eq('id', id)
      .select('id'),
  );
