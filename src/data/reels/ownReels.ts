import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';
import { rateContent } from '../events/contentRating';
import { invalidate } from '../kit/invalidate';
import { readAll } from '../kit/readAll';

const MAX_REELS = 3000;

/** All that the signed-in person has posted and not deleted, the newest first; undefined when it could not be read. */
export const readOwnReels = () =>
  readAll('readOwnReels', MAX_REELS, (from, to) =>
    backendClient.rpc('own_reels', { p_offset: from, p_limit: to - from + 1 }),
  );

/** False when it is still there. The database lets only its author do this, as what follows. */
export async function deleteReel(id: string) {
  const deleted = await callWrite(`deleteReel:${id}`, [
    () => backendClient.from('reels').update({ is_deleted: true }).eq('id', id).select('id'),
  ]);
  if (deleted) invalidate('reel');
  return deleted;
}

/** Other words may be for other ages. */
export const saveReelCaption = (id: string, caption: string) =>
  callWrite(`saveCaption:${id}`, [
    () =>
      backendClient
        .from('reels')
        .update({ caption, min_age: rateContent(caption).minAge })
        .eq('id', id)
        .select('id'),
  ]);
