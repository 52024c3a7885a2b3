/*
 * Turns a host's activities into display text and supplies the icons, colours and filter labels
 * that go with them. The kind of an activity selects its sentence, and missing words, ratings or
 * titles get a fallback instead of showing as null. Day headings are worked out separately, from a
 * timestamp and the current time.
 */
import { localDay } from '../../core/time/time';
import type { HostActivityItem, HostActivityType } from '../../data/events/hostActivity';

export interface ActivityIcon {
  icon: string;
  color: string;
}
export type ActivityFilter = HostActivityType | 'all';

/** Icons and filters on an event's page. */
export const EVENT_ACTIVITY_DISPLAY = {
  icons: {
    vibe: { icon: 'zap', color: '#f59e0b' },
    rsvp: { icon: 'check-circle', color: '#10b981' },
    echo: { icon: 'message-circle', color: '#8b5cf6' },
    rating: { icon: 'star', color: '#f97316' },
    follow: { icon: 'user-plus', color: '#10b981' },
  },
  filters: { all: 'All', vibe: 'Vibes', rsvp: 'RSVPs', echo: 'Echoes', rating: 'Ratings' },
} satisfies ActivityDisplay;

/** Icons and filters in the host's activity center. */
export const HOST_ACTIVITY_DISPLAY = {
  icons: {
    vibe: { icon: 'zap', color: '#f97316' },
    echo: { icon: 'message-circle', color: '#8b5cf6' },
    follow: { icon: 'user-plus', color: '#10b981' },
    rsvp: { icon: 'check-circle', color: '#3b82f6' },
    rating: { icon: 'award', color: '#ec4899' },
  },
  filters: { all: 'All', vibe: 'Vibed', echo: 'Echoed', follow: 'Followed', rsvp: "RSVP'd" },
} satisfies ActivityDisplay;

/**
 * Icons must cover each activity type, while filters may leave some out, as the event page does
 * with follows.
 */
export interface ActivityDisplay {
  icons: Record<HostActivityType, ActivityIcon>;
  filters: Partial<Record<ActivityFilter, string>>;
}

/**
 * Spreading splits by code point, so a cut never halves an emoji's surrogate pair. Text of exactly
 * `maxLength` stays whole; the ellipsis is added on top of the limit. Null gives an empty string.
 */
const truncate = (text: string | null, maxLength: number) => {
  const characters = [...(text ?? '')];
  return characters.length > maxLength ? `${characters.slice(0, maxLength).join('')}…` : characters.join('');
};

/**
 * Returns the text after the person's name. On an event's page it omits the title; `showsFullText` keeps
 * reviews in full.
 */
export function hostActivityText(
  { kind, title, words: text, rating }: HostActivityItem,
  isAtEvent = false,
  showsFullText = false,
): string {
  // An empty title falls back too, not just null.
  const event = `"${title || 'your event'}"`;
  const stars = rating ?? 0;
  switch (kind) {
    case 'follow':
      return 'started following you';
    case 'vibe':
      return isAtEvent ? 'vibed with your event' : `vibed with your event ${event}`;
    case 'rsvp':
      return isAtEvent ? `RSVP'd as "${text}"` : `RSVP'd to your event ${event}`;
    case 'echo':
      // Missing or empty words show as three dots between the quotes.
      return `echoed: "${truncate(text, 60) || '...'}"`;
    case 'rating': {
      // `trimEnd` drops the space left over when there are no stars.
      if (!isAtEvent) return `rated ${event} ${'⭐'.repeat(Math.min(5, stars))}`.trimEnd();
      return `rated ${stars}★${text ? ` — "${showsFullText ? text : truncate(text, 40)}"` : ''}`;
    }
  }
}

const DAY_MS = 86_400_000;

/** Returns "Today", "Yesterday" or "Older", by calendar day instead of 24-hour period. */
export function activityDayTitle(time: string, now: Date) {
  // The days are compared with `>=`, so `localDay` values must sort by date. A time later than
  // today also counts as "Today".
  const day = localDay(new Date(time));
  if (day >= localDay(now)) return 'Today';
  return day === localDay(new Date(now.getTime() - DAY_MS)) ? 'Yesterday' : 'Older';
}
