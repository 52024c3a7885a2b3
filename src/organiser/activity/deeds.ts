import { localDay } from '../../core/time/time';
import type { DeedKind, HostDeed } from '../../data/events/hostActivity';

export interface DeedSign {
  icon: string;
  color: string;
}
export type DeedFilter = DeedKind | 'all';

/** How the kinds are marked and called at one event, in the colours of its counters, */
export const AT_EVENT = {
  signs: {
    vibe: { icon: 'zap', color: '#f59e0b' },
    rsvp: { icon: 'check-circle', color: '#10b981' },
    echo: { icon: 'message-circle', color: '#8b5cf6' },
    rating: { icon: 'star', color: '#f97316' },
    follow: { icon: 'user-plus', color: '#10b981' },
  },
  filters: { all: 'All', vibe: 'Vibes', rsvp: 'RSVPs', echo: 'Echoes', rating: 'Ratings' },
} satisfies DeedLook;

/** and among all that reaches a host. */
export const AROUND_HOST = {
  signs: {
    vibe: { icon: 'zap', color: '#f97316' },
    echo: { icon: 'message-circle', color: '#8b5cf6' },
    follow: { icon: 'user-plus', color: '#10b981' },
    rsvp: { icon: 'check-circle', color: '#3b82f6' },
    rating: { icon: 'award', color: '#ec4899' },
  },
  filters: { all: 'All', vibe: 'Vibed', echo: 'Echoed', follow: 'Followed', rsvp: "RSVP'd" },
} satisfies DeedLook;

export interface DeedLook {
  signs: Record<DeedKind, DeedSign>;
  filters: Partial<Record<DeedFilter, string>>;
}

const cut = (words: string | null, most: number) => {
  const letters = [...(words ?? '')];
  return letters.length > most ? `${letters.slice(0, most).join('')}…` : letters.join('');
};

/** What follows the person's name. At one event its title goes without saying; a review can stand there whole. */
export function deedText(
  { kind, title, words, rating }: HostDeed,
  isAtEvent = false,
  isWhole = false,
): string {
  const event = `"${title || 'your event'}"`;
  const stars = rating ?? 0;
  switch (kind) {
    case 'follow':
      return 'started following you';
    case 'vibe':
      return isAtEvent ? 'vibed with your event' : `vibed with your event ${event}`;
    case 'rsvp':
      return isAtEvent ? `RSVP'd as "${words}"` : `RSVP'd to your event ${event}`;
    case 'echo':
      return `echoed: "${cut(words, 60) || '...'}"`;
    case 'rating': {
      if (!isAtEvent) return `rated ${event} ${'⭐'.repeat(Math.min(5, stars))}`.trimEnd();
      return `rated ${stars}★${words ? ` — "${isWhole ? words : cut(words, 40)}"` : ''}`;
    }
  }
}

const DAY = 86_400_000;

/** By the days of the calendar, not by hours. */
export function dayTitle(time: string, now: Date) {
  const day = localDay(new Date(time));
  if (day >= localDay(now)) return 'Today';
  return day === localDay(new Date(now.getTime() - DAY)) ? 'Yesterday' : 'Older';
}
