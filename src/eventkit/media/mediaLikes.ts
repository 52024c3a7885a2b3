import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore } from '../../core/backend/requests';

export type MediaLikes = Record<string, { count: number; mine: boolean }>;

/** Reads the likes of pictures, by the URL of the original. Returns an empty object if the request fails. */
export async function getMediaLikes(
  urls?: (string | null | undefined)[] | null,
  viewerId?: string | null,
): Promise<MediaLikes> {
  const uniqueUrls = [...new Set(urls ?? [])].filter((url) => !!url) as string[];
  const likes: MediaLikes = Object.fromEntries(uniqueUrls.map((url) => [url, { count: 0, mine: false }]));
  if (!uniqueUrls.length) return likes;
  const rows = await callRead('getMediaLikes', () =>
    backendClient.rpc('media_like_counts', { p_urls: uniqueUrls }),
  );
  if (!rows) return {};
  for (const { media_url, total, mine } of rows)
    likes[media_url] = { count: total, mine: !!viewerId && mine };
  return likes;
}

/** Likes or unlikes a picture. */
export async function toggleMediaLike(
  mediaUrl: string | null | undefined,
  userId: string | null | undefined,
  { like, eventId = null }: { like: boolean; eventId?: string | null },
) {
  if (!mediaUrl || !userId) return { isStored: false };
  return callStore('toggleMediaLike', () =>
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
