import { thumb } from '../../core/text/thumb';
import type { MediaItem } from '../../data/records';
import { daysUntil } from './cardText';
import type { CardEvent } from './props';

const VIDEO = /\.(mp4|mov|m4v|webm)/i;

const typed = (url: string): MediaItem => ({ url, type: VIDEO.test(url) ? 'video' : 'image' });

function stored({ media, media_urls, cover_url, cover_image, image_url }: CardEvent): MediaItem[] {
  if (media?.length) return media;
  if (media_urls?.length) return media_urls.map(typed);
  const cover = cover_url || cover_image || image_url;
  return cover ? [{ url: cover, type: 'image' }] : [];
}

/** Which artwork is made for this many days before the event: by the name of its file. */
function countdownArtwork(days: number) {
  if (days === 0) return /countdown_0|today/i;
  return days <= 10
    ? new RegExp(`countdown_${days}(?!\\d)|_${days}_?day|(^|\\D)${days}_days_left`, 'i')
    : null;
}

/** What the card shows of an event, the countdown artwork of the day first, in the size of the feed. */
export function cardMedia(event: CardEvent, now = new Date()): MediaItem[] {
  const media = stored(event);
  const today =
    event.event_date && media.length > 1 ? countdownArtwork(daysUntil(event.event_date, now)) : null;
  const first = today ? media.findIndex(({ url }) => today.test(url ?? '')) : -1;
  const ordered = first > 0 ? [media[first], ...media.filter((_, at) => at !== first)] : media;
  return ordered.map((item) =>
    item.type === 'video' || !item.url ? item : { ...item, url: thumb.feed(item.url) },
  );
}
