import type { Event, MediaItem } from '../../data/records';
import { eventMedia } from '../eventMedia';

/** The first picture of an event, in the size its card has loaded already. */
export function eventPicture(event: Event): string | undefined {
  // Old rows list plain addresses.
  const media: (MediaItem | string)[] = eventMedia(event);
  const first = media.find((item) => typeof item === 'string' || item.type !== 'video');
  return typeof first === 'string' ? first : first?.url;
}
