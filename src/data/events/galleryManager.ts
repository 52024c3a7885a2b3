import { backendClient } from '../../core/backend/backendClient';
import { callRead, ONE_RETRY, writeWithRetry } from '../../core/backend/requests';
import { readAll } from '../kit/readAll';
import { storeAndCount } from '../kit/storeAndCount';
import type { WithAuthorCard } from '../people/personCard';
import type { Insert, RpcResult } from '../records';

/** More pictures of one event than anybody looks through. */
const MAX_PHOTOS = 3000;
const TOP_PHOTOS = 5;

/** What people added to an event's gallery. */
export const GalleryManager = {
  /** How many there are, and the first of them. */
  fetchTop: (eventId: string) =>
    callRead('GalleryManager.fetchTop', async () => {
      const top = await backendClient.rpc('event_photos', { p_event_id: eventId, p_limit: TOP_PHOTOS });
      if (top.error) throw top.error;
      const items = top.data;
      if (items.length < TOP_PHOTOS) return { count: items.length, items };
      const { count, error } = await backendClient
        .from('event_gallery')
        .select('id', { count: 'exact', head: true })
        .eq('event_id', eventId);
      if (error) throw error;
      return { count: count ?? items.length, items };
    }),

  /** All of them, the most liked first. */
  fetchAll: (eventId: string) =>
    readAll('GalleryManager.fetchAll', MAX_PHOTOS, (from, to) =>
      backendClient.rpc('event_photos', { p_event_id: eventId, p_limit: to - from + 1, p_offset: from }),
    ) as Promise<WithAuthorCard<RpcResult<'event_photos'>[number]>[] | undefined>,

  /** Likes it, or no longer. */
  like: (photoId: string, on: boolean) =>
    storeAndCount(
      'GalleryManager.like',
      () => backendClient.rpc('like_photo', { p_photo_id: photoId, p_on: on }),
      ONE_RETRY,
    ),

  /** Shows a stored file to everybody at the event. Its id was made on the device: sent again it stays one picture. */
  add: (picture: Insert<'event_gallery'> & { id: string }) =>
    writeWithRetry(
      `GalleryManager.add:${picture.event_id}`,
      () => backendClient.from('event_gallery').insert(picture),
      { newId: picture.id, throwsRefusal: true },
    ),
};

export type GalleryPhoto = NonNullable<Awaited<ReturnType<typeof GalleryManager.fetchAll>>>[number];
