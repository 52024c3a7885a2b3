import type { Event } from '../../data/records';
import { isVideoUrl, originalMedia } from '../../eventkit/eventMedia';
import type { MediaLikes } from '../../eventkit/media/mediaLikes';

export interface ProfileGalleryItem {
  /** Stored URL. */
  url: string;
  isVideo: boolean;
  source: 'gallery' | 'reel' | 'event';
  /** Reels only: id of the row. */
  id?: string;
  /** Preview image of a video. */
  thumbnailUrl?: string | null;
  /** Reels only: likes of the reel. */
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
  /** Stored URLs, oldest first. */
  gallery?: readonly string[];
  /** The gallery when the page opened; later uploads are shown first. */
  initialGallery?: readonly string[];
  reels?: readonly Reel[];
  events?: readonly Partial<Event>[];
}

/**
 * Combines new uploads, the gallery, reels and event media. Duplicates, such as a poster of several events,
 * appear once.
 */
export function buildGalleryItems({
  gallery = [],
  initialGallery = gallery,
  reels = [],
  events = [],
}: GallerySources): ProfileGalleryItem[] {
  const initialUrls = new Set(initialGallery);
  const added = gallery.filter((url) => !initialUrls.has(url));
  const items: ProfileGalleryItem[] = [
    ...[...added.reverse(), ...gallery].map((url) => ({
      url,
      isVideo: isVideoUrl(url),
      source: 'gallery' as const,
    })),
    ...reels.map(({ id, media_url, media_type, thumbnail_url, like_count, is_liked }) => ({
      url: media_url ?? '',
      isVideo: media_type === 'video' || isVideoUrl(media_url ?? ''),
      source: 'reel' as const,
      id,
      thumbnailUrl: thumbnail_url,
      like: { count: like_count, mine: is_liked },
    })),
    ...events.flatMap(originalMedia).map(({ url, type }) => ({
      url,
      isVideo: type === 'video' || isVideoUrl(url),
      source: 'event' as const,
    })),
  ];
  const seenUrls = new Set(['']);
  return items.filter(({ url }) => !seenUrls.has(url) && !!seenUrls.add(url));
}
