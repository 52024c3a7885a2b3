import { feature } from '../core/settings/features';
import type { FeedSlotProps } from '../shell/slots';
import { bundledComponent, type LoadComponent } from '../ui/lazyComponent';
import { type FeedFilter, hasActiveFilter } from './feedFilter';
import type { FeedPeopleData } from './feedPeople';
import type { StripPosition } from './feedRows';
import { VisitorBanner } from './VisitorBanner';

/** What a strip, and what stands in the top line, is given. With nothing to show it draws null. */
export interface StripProps {
  section: FeedSlotProps;
  /** The one answer about the people around the viewer; null until it is there. */
  people: FeedPeopleData | null;
}

/** Who is meant; everybody, when left out. */
export type StripAudience = 'guest' | 'member';

export const isForAudience = (only: StripAudience | undefined, userId: string | null) =>
  !only || (only === 'member') === !!userId;

export interface FeedStrip extends StripPosition {
  /** Its name, when it fails: "Stories unavailable". */
  label: string;
  only?: StripAudience;
  /** The launch that it waits for. */
  feature?: string;
  /** Stands in the side column where there is one. */
  isAside?: boolean;
  /** It always has something to show, and stands there from the start. */
  isSure?: boolean;
  /** Whether it has something to show, as far as that is known before it is drawn. */
  tells?: (people: FeedPeopleData | null) => boolean;
  /** The height that is kept for it until its code is here. */
  height?: number;
  load: LoadComponent;
}

/** What stands between the feed's cards: one line each. */
export const FEED_STRIPS: FeedStrip[] = [
  {
    key: 'signIn',
    after: 1,
    label: 'Sign in',
    only: 'guest',
    isSure: true,
    load: bundledComponent(VisitorBanner),
  },
  {
    key: 'stories',
    after: 1,
    label: 'Stories',
    only: 'member',
    isSure: true,
    height: 82,
    load: () => import('./strips/StoriesStrip'),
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
    load: () => import('./strips/CrewNowStrip'),
  },
  {
    key: 'sponsored',
    after: 6,
    every: 12,
    label: 'Sponsored',
    load: () => import('./strips/SponsoredStrip'),
  },
  {
    key: 'crewMoves',
    after: 8,
    label: 'Next moves',
    only: 'member',
    tells: (people) => !!people?.moves.length,
    load: () => import('./strips/CrewPlansStrip'),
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
    load: () => import('./strips/BirthdaysStrip'),
  },
];

const NO_STRIPS: FeedStrip[] = [];

/** Who looks for something is shown that alone. */
export function visibleStrips(filter: FeedFilter, text: string, userId: string | null, hasSide: boolean) {
  const isOpen = filter.mode === 'upcoming' || filter.mode === 'all';
  if (!isOpen || hasActiveFilter(filter) || text.trim()) return NO_STRIPS;
  return FEED_STRIPS.filter(
    (strip) =>
      isForAudience(strip.only, userId) &&
      !(hasSide && strip.isAside) &&
      (!strip.feature || feature(strip.feature)),
  );
}
