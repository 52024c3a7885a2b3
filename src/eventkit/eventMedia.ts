import { thumb } from '../core/text/thumb';
import type { Event, MediaFile } from '../data/records';

type EventMediaFields = Partial<
  Pick<Event, 'media' | 'media_urls' | 'cover_url' | 'cover_image' | 'image_url'>
>;

const VIDEO_URL_PATTERN = /\.(mp4|mov|m4v|webm|avi)(?=$|[?#&])/i;
export const isVideoUrl = (url: string) => VIDEO_URL_PATTERN.test(url);

const typed = (url: string): MediaFile => ({ url, type: VIDEO_URL_PATTERN.test(url) ? 'video' : 'image' });

/** Returns the event's pictures and videos with their original URLs. */
export function originalMedia({
  media,
  media_urls,
  cover_url,
  cover_image,
  image_url,
}: EventMediaFields): MediaFile[] {
  // Old rows contain plain URLs.
  if (media?.length) return media.map((item) => (typeof item === 'string' ? typed(item) : item));
  if (media_urls?.length) return media_urls.map(typed);
  const cover = cover_url || cover_image || image_url;
  return cover ? [{ url: cover, type: 'image' }] : [];
}

const toFeedSize = (item: MediaFile): MediaFile =>
  item.type === 'video' || !item.url ? item : { ...item, url: thumb.feed(item.url) };

/**
 * Returns the event's media in the size that its card has loaded, so that other screens can show them at
 * once.
 */
export const eventMedia = (event: EventMediaFields) => originalMedia(event).map(toFeedSize);

/** Returns the original URL of the event's first picture. */
export function eventImageUrl(event: EventMediaFields): string | null {
  const picture = originalMedia(event).find(
    ({ url, type }) => url && type !== 'video' && !VIDEO_URL_PATTERN.test(url),
  );
  return picture?.url || event.cover_url || event.cover_image || event.image_url || null;
}

/** Returns the URL of the event's first picture in the size that its card has loaded. */
export function eventPictureUrl(event: EventMediaFields): string | undefined {
  const url = eventImageUrl(event);
  return url ? thumb.feed(url) : undefined;
}
