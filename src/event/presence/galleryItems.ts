import type { GalleryPhoto } from '../../data/events/galleryManager';
import type { PersonCard } from '../../data/people/personCard';
import type { Event } from '../../data/records';
import { eventMedia } from '../../eventkit/eventMedia';

const VIDEO_URL_PATTERN = /\.(mp4|mov|webm|avi|m4v)(\?|$)/i;

export type GalleryItem = Pick<GalleryPhoto, 'id' | 'url' | 'media_type'> & {
  profiles: (Pick<PersonCard, 'username' | 'avatar_url'> & { is_mine?: boolean }) | null;
  /** True for the event's own media, which can't be liked here. */
  isHost?: boolean;
};

/** Old rows have the type `image` for videos too, so check the URL. */
export const isVideoItem = ({ url, media_type }: Pick<GalleryItem, 'url' | 'media_type'>) =>
  media_type === 'video' || VIDEO_URL_PATTERN.test(url);

/** Returns the event's own pictures and videos as gallery items. */
export const hostGalleryItems = (event: Event): GalleryItem[] =>
  eventMedia(event).flatMap(({ url, type }) =>
    url
      ? {
          id: `host_${url}`,
          url,
          media_type: type ?? 'image',
          profiles: event.profiles
            ? { username: event.profiles.username, avatar_url: event.profiles.avatar_url }
            : null,
          isHost: true,
        }
      : [],
  );
