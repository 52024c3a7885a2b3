import { feature } from '../core/settings/features';
import type { FeedSection } from '../shell/slots';
import { atOnce, type LoadPart } from '../ui/lateCode';
import { type FeedFilter, isNarrowed } from './filter';
import type { FeedPeople } from './people';
import type { Place } from './rows';
import { VisitorBanner } from './VisitorBanner';

/** What a strip, and what stands in the top line, is given. With nothing to show it draws null. */
export interface StripGiven {
  section: FeedSection;
  /** The one answer about the people around the viewer; null until it is there. */
  people: FeedPeople | null;
}

/** Who is meant; everybody, when left out. */
export type Audience = 'guest' | 'member';

export const isFor = (only: Audience | undefined, userId: string | null) =>
  !only || (only === 'member') === !!userId;

export interface FeedStrip extends Place {
  /** Its name, when it fails: "Stories unavailable". */
  label: string;
  only?: Audience;
  /** The launch that it waits for. */
  feature?: string;
  /** Stands in the side column where there is one. */
  isAside?: boolean;
  /** It always has something to show, and stands there from the start. */
  isSure?: boolean;
  /** Whether it has something to show, as far as that is known before it is drawn. */
  tells?: (people: FeedPeople | null) => boolean;
  /** The height that is kept for it until its code is here. */
  height?: number;
  load: LoadPart;
}

/** What stands between the feed's cards: one line each. */
export const STRIPS: FeedStrip[] = [
  { key: 'signIn', after: 1, label: 'Sign in', only: 'guest', isSure: true, load: atOnce(VisitorBanner) },
  {
    key: 'stories',
    after: 1,
    label: 'Stories',
    only: 'member',
    isSure: true,
    height: 82,
    load: () => import('./strips/Stories'),
  },
  {
    key: 'firstNudge',
    after: 1,
    label: 'Go out',
    isListOnly: true,
    load: () => import('./topLine/FirstNudge'),
  },
  { key: 'trending', after: 2, label: 'Trending Now', isAside: true, load: () => import('./TrendingStrip') },
  {
    key: 'crewNow',
    after: 4,
    label: 'Your crew',
    only: 'member',
    isAside: true,
    tells: (people) => !!(people?.online.count || people?.out.count || people?.activity.length),
    load: () => import('./strips/CrewNow'),
  },
  { key: 'sponsored', after: 6, every: 12, label: 'Sponsored', load: () => import('./strips/Sponsored') },
  {
    key: 'crewMoves',
    after: 8,
    label: 'Next moves',
    only: 'member',
    tells: (people) => !!people?.moves.length,
    load: () => import('./strips/CrewMoves'),
  },
  {
    key: 'suggestedFollows',
    after: 10,
    label: 'Suggestions',
    only: 'member',
    tells: (people) => !!people?.suggestions.length,
    load: () => import('./strips/SuggestedFollows'),
  },
  { key: 'reels', after: 13, label: 'Reels', feature: 'reelsRail', load: () => import('./strips/ReelsRail') },
  {
    key: 'birthdays',
    after: 16,
    label: 'Birthdays',
    only: 'member',
    tells: (people) => !!people?.birthdays.length,
    load: () => import('./strips/Birthdays'),
  },
];

const NONE: FeedStrip[] = [];

/** Who looks for something is shown that alone. */
export function stripsFor(filter: FeedFilter, text: string, userId: string | null, hasSide: boolean) {
  const isOpen = filter.mode === 'upcoming' || filter.mode === 'all';
  if (!isOpen || isNarrowed(filter) || text.trim()) return NONE;
  return STRIPS.filter(
    (strip) =>
      isFor(strip.only, userId) && !(hasSide && strip.isAside) && (!strip.feature || feature(strip.feature)),
  );
}
