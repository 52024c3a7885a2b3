import { backendClient } from '../../core/backend/backendClient';
import { AGAIN, callRead, writeTwice } from '../../core/backend/requests';
import { readAll } from '../kit/readAll';
import { storedCount } from '../kit/storedCount';
import type { WithCard } from '../people/personCard';
import type { Answer, Insert } from '../records';

/** More pictures of one event than anybody looks through. */
const MOST = 3000;
const ON_TOP = 5;

/** What people added to an event's gallery. */
export const GalleryManager = {
  /** How many there are, and the first of them. */
  fetchTop: (eventId: string) =>
    callRead('GalleryManager.fetchTop', async () => {
      const top = await backendClient.rpc('event_photos', { p_event_id: eventId, p_limit: ON_TOP });
      if (top.error) throw top.error;
      const items = top.data;
      if (items.length < ON_TOP) return { count: items.length, items };
      const { count, error } = await backendClient
        .from('event_gallery')
        .select('id', { count: 'exact', head: true })
        .eq('event_id', eventId);
      if (error) throw error;
      return { count: count ?? items.length, items };
    }),

  /** All of them, the most liked first. */
  fetchAll: (eventId: string) =>
    readAll('GalleryManager.fetchAll', MOST, (from, to) =>
      backendClient.rpc('event_photos', { p_event_id: eventId, p_limit: to - from + 1, p_offset: from }),
    ) as Promise<WithCard<Answer<'event_photos'>[number]>[] | undefined>,

  /** Likes it, or no longer. */
  like: (photoId: string, on: boolean) =>
    storedCount(
      'GalleryManager.like',
      () => backendClient.rpc('like_photo', { p_photo_id: photoId, p_on: on }),
      AGAIN,
    ),

  /** Shows a stored file to everybody at the event. Its id was made on the device: sent again it stays one picture. */
  add: (picture: Insert<'event_gallery'> & { id: string }) =>
    writeTwice(
      `GalleryManager.add:${picture.event_id}`,
      () => backendClient.from('event_gallery').insert(picture),
      { newId: picture.id, raisesNo: true },
    ),
};

export type GalleryRow = NonNullable<Awaited<ReturnType<typeof GalleryManager.fetchAll>>>[number];
