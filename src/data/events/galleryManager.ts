import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore } from '../../core/backend/requests';
import { readAll } from '../kit/readAll';
import type { WithAuthorCard } from '../people/personCard';
import type { Insert, RpcResult } from '../records';

/** More photos than a user will scroll through. */
const MAX_PHOTOS = 3000;
const TOP_PHOTOS = 5;

/** Photos and videos in an event's gallery. */
export const GalleryManager = {
  /** Returns the total and the first photos. */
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

  /** Returns all photos, most liked first. */
  fetchAll: (eventId: string) =>
    readAll('GalleryManager.fetchAll', MAX_PHOTOS, (from, to) =>
      backendClient.rpc('event_photos', { p_event_id: eventId, p_limit: to - from + 1, p_offset: from }),
    ) as Promise<WithAuthorCard<RpcResult<'event_photos'>[number]>[] | undefined>,

  /** Adds or removes a like. */
  like: (photoId: string, on: boolean) =>
    callStore('GalleryManager.like', () =>
      backendClient.rpc('like_photo', { p_photo_id: photoId, p_on: on }),
    ),

  /** Adds an uploaded file to the gallery. The client-generated ID prevents duplicates on retry. */
  add: (picture: Insert<'event_gallery'> & { id: string }) =>
    callStore(
      `GalleryManager.add:${picture.event_id}`,
      () => backendClient.from('event_gallery').insert(picture),
      { newId: picture.id },
    ),
};

export type GalleryPhoto = NonNullable<Awaited<ReturnType<typeof GalleryManager.fetchAll>>>[number];
