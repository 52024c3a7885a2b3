import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';
import { outdated } from '../kit/outdated';
import { readAll } from '../kit/readAll';

const MOST = 3000;

/** All that somebody has posted and not deleted, the newest first; undefined when it could not be read. */
export const readOwnReels = (userId: string) =>
  readAll('readOwnReels', MOST, (from, to) =>
    backendClient
      .from('reels')
      .select('id, media_url, media_type, thumbnail_url')
      .match({ user_id: userId, is_deleted: false })
      .order('created_at', { ascending: false })
      .order('id')
      .range(from, to),
  );

export async function deleteReel(id: string, userId: string) {
  const deleted = await callWrite(`deleteReel:${id}`, [
    () =>
      backendClient.from('reels').update({ is_deleted: true }).match({ id, user_id: userId }).select('id'),
  ]);
  if (deleted) outdated('reel');
  return deleted;
}
