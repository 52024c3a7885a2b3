import { thumb } from '../core/text/thumb';
import type { Event, MediaItem } from '../data/records';

type Pictured = Partial<Pick<Event, 'media' | 'media_urls' | 'cover_url' | 'cover_image' | 'image_url'>>;

const VIDEO = /\.(mp4|mov|m4v|webm|avi)(?=$|[?#&])/i;
export const isVideoUrl = (url: string) => VIDEO.test(url);

const typed = (url: string): MediaItem => ({ url, type: VIDEO.test(url) ? 'video' : 'image' });

/** The event's pictures and videos by their addresses as they are stored. */
export function storedMedia({ media, media_urls, cover_url, cover_image, image_url }: Pictured): MediaItem[] {
  // Old rows list plain addresses.
  if (media?.length) return media.map((item) => (typeof item === 'string' ? typed(item) : item));
  if (media_urls?.length) return media_urls.map(typed);
  const cover = cover_url || cover_image || image_url;
  return cover ? [{ url: cover, type: 'image' }] : [];
}

const inFeedSize = (item: MediaItem): MediaItem =>
  item.type === 'video' || !item.url ? item : { ...item, url: thumb.feed(item.url) };

/** The event's pictures and videos in the size that its card has loaded already: whatever opens shows them at once. */
export const eventMedia = (event: Pictured) => storedMedia(event).map(inFeedSize);

/** The address of an event's first picture as it is stored, to be asked for in any size. */
export function eventImageUrl(event: Pictured): string | null {
  const picture = storedMedia(event).find(({ url, type }) => url && type !== 'video' && !VIDEO.test(url));
  return picture?.url || event.cover_url || event.cover_image || event.image_url || null;
}

/** The same in the size that its card has loaded already. */
export function eventPicture(event: Pictured): string | undefined {
  const url = eventImageUrl(event);
  return url ? thumb.feed(url) : undefined;
}
