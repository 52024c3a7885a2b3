import { thumb } from '../../core/text/thumb';
import type { Event } from '../../data/records';
import { isVideoUrl, originalMedia } from '../../eventkit/eventMedia';
import type { MediaLikes } from '../../eventkit/media/mediaLikes';

export interface GalleryItem {
  /** As it is stored. */
  url: string;
  isVideo: boolean;
  source: 'gallery' | 'reel' | 'event';
  /** Of a reel: its row. */
  id?: string;
  /** The address under which its likes are counted: an event's pictures are liked in the size of its card. */
  likedAs: string;
  /** A picture of the video. */
  still?: string | null;
  /** Of a reel: how it is liked, wherever it is watched. */
  like?: MediaLikes[string];
}

interface Reel {
  id: string;
  media_url: string | null;
  media_type: string;
  thumbnail_url: string | null;
  like_count: number;
  is_liked: boolean;
}

interface GallerySources {
  /** Addresses, oldest first. */
  gallery?: readonly string[];
  /** The same when the person came: others were added just now. */
  initialGallery?: readonly string[];
  reels?: readonly Reel[];
  events?: readonly Partial<Event>[];
}

/**
 * Everything the person has shown: what was added just now, where one sees it; the rest of the gallery, their reels and
 * what their events show. A poster that several events share stands once.
 */
export function buildGalleryItems({
  gallery = [],
  initialGallery = gallery,
  reels = [],
  events = [],
}: GallerySources): GalleryItem[] {
  const initialUrls = new Set(initialGallery);
  const added = gallery.filter((url) => !initialUrls.has(url));
  const items: GalleryItem[] = [
    ...[...added.reverse(), ...gallery].map((url) => ({
      url,
      isVideo: isVideoUrl(url),
      source: 'gallery' as const,
      likedAs: url,
    })),
    ...reels.map(({ id, media_url, media_type, thumbnail_url, like_count, is_liked }) => ({
      url: media_url ?? '',
      isVideo: media_type === 'video' || isVideoUrl(media_url ?? ''),
      source: 'reel' as const,
      id,
      likedAs: media_url ?? '',
      still: thumbnail_url,
      like: { count: like_count, mine: is_liked },
    })),
    ...events.flatMap(originalMedia).map(({ url, type }) => {
      const isVideo = type === 'video' || isVideoUrl(url);
      return { url, isVideo, source: 'event' as const, likedAs: isVideo ? url : thumb.feed(url) };
    }),
  ];
  const seenUrls = new Set(['']);
  return items.filter(({ url }) => !seenUrls.has(url) && !!seenUrls.add(url));
}
