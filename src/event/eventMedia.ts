import { thumb } from '../core/text/thumb';
import type { Event, MediaItem } from '../data/records';

const VIDEO = /\.(mp4|mov|m4v|webm)/i;

function stored({ media, media_urls, cover_url, image_url, cover_image }: Event): MediaItem[] {
  if (Array.isArray(media) && media.length) return media;
  if (Array.isArray(media_urls) && media_urls.length)
    return media_urls.map((url) => ({ url, type: VIDEO.test(url) ? 'video' : 'image' }));
  const cover = cover_url || image_url || cover_image;
  return cover ? [{ url: cover, type: 'image' }] : [];
}

/** The event's pictures in the size its card has loaded already: the page opens with them. */
export const eventMedia = (event: Event): MediaItem[] =>
  stored(event).map((item) =>
    item.type === 'video' || !item.url ? item : { ...item, url: thumb.feed(item.url) },
  );
