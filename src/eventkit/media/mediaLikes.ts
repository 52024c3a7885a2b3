import { backendClient } from '../../core/backend/backendClient';
import { inList } from '../../core/backend/filters';
import { callRead, callWrite } from '../../core/backend/requests';

export type MediaLikes = Record<string, { count: number; mine: boolean }>;

/** The backend hands out at most this many rows at once. */
const PAGE = 1000;

/** How often each picture or video is liked, by its address as shown; empty when that cannot be read. */
export async function getMediaLikes(
  urls?: (string | null | undefined)[] | null,
  viewerId?: string | null,
): Promise<MediaLikes> {
  const wanted = [...new Set(urls ?? [])].filter((url) => !!url) as string[];
  const likes: MediaLikes = Object.fromEntries(wanted.map((url) => [url, { count: 0, mine: false }]));
  for (let from = 0; wanted.length; from += PAGE) {
    const rows = await callRead('getMediaLikes', () =>
      backendClient
        .from('media_likes')
        .select('media_url, user_id')
        .filter('media_url', 'in', inList(wanted))
        .order('id')
        .range(from, from + PAGE - 1),
    );
    if (!rows) return {};
    for (const row of rows as { media_url: string; user_id: string }[]) {
      likes[row.media_url].count++;
      if (viewerId && row.user_id === viewerId) likes[row.media_url].mine = true;
    }
    if (rows.length < PAGE) break;
  }
  return likes;
}

/** Likes a picture or takes the like back; false when it was not stored. */
export async function toggleMediaLike(
  mediaUrl: string | null | undefined,
  userId: string | null | undefined,
  { like, eventId = null }: { like: boolean; eventId?: string | null },
) {
  if (!mediaUrl || !userId) return false;
  return callWrite('toggleMediaLike', () =>
    like
      ? backendClient
          .from('media_likes')
          .upsert(
            { media_url: mediaUrl, user_id: userId, event_id: eventId },
            { onConflict: 'media_url,user_id', ignoreDuplicates: true },
          )
      : backendClient.from('media_likes').delete().eq('media_url', mediaUrl).eq('user_id', userId),
  );
}

export const mediaLikes = { getMediaLikes, toggleMediaLike };
