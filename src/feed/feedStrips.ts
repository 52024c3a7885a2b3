import { feature } from '../core/settings/features';
import type { FeedSlotProps } from '../shell/slots';
import { bundledComponent, type LoadComponent } from '../ui/lazyComponent';
import { type FeedFilter, hasActiveFilter } from './feedFilter';
import type { FeedPeopleData } from './feedPeople';
import type { StripPosition } from './feedRows';
import { VisitorBanner } from './VisitorBanner';

/** Props of strips and top line messages, which render null if they have no content. */
export interface StripProps {
  section: FeedSlotProps;
  /** Data about friends from one combined request; null while loading. */
  people: FeedPeopleData | null;
}

/** Users who see a strip. Without an audience, everyone sees it. */
export type StripAudience = 'signedOut' | 'member';

export const isForAudience = (only: StripAudience | undefined, userId: string | null) =>
  !only || (only === 'member') === !!userId;

export interface FeedStrip extends StripPosition {
  /** Name for the error message, as in "Stories unavailable". */
  label: string;
  only?: StripAudience;
  /** Feature flag that enables the strip. */
  feature?: string;
  /** True if the strip moves to the side column when there is one. */
  isInSideColumn?: boolean;
  /** True if the strip always has content, so that it is visible from the start. */
  alwaysHasContent?: boolean;
  /** Returns whether the strip has content, before it is rendered. */
  hasContent?: (people: FeedPeopleData | null) => boolean;
  /** Height reserved while its code is loading. */
  height?: number;
  load: LoadComponent;
}

/** Strips between the feed's cards. */
export const FEED_STRIPS: FeedStrip[] = [
  {
    key: 'signIn',
    after: 1,
    label: 'Sign in',
    only: 'signedOut',
    alwaysHasContent: true,
    load: bundledComponent(VisitorBanner),
  },
  {
    key: 'stories',
    after: 1,
    label: 'Stories',
    only: 'member',
    alwaysHasContent: true,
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
  {
    key: 'trending',
    after: 2,
    label: 'Trending Now',
    isInSideColumn: true,
    load: () => import('./TrendingStrip'),
  },
  {
    key: 'crewNow',
    after: 4,
    label: 'Your crew',
    only: 'member',
    isInSideColumn: true,
    hasContent: (people) => !!(people?.online.count || people?.out.count || people?.activity.length),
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
    hasContent: (people) => !!people?.moves.length,
    load: () => import('./strips/CrewPlansStrip'),
  },
  {
    key: 'suggestedFollows',
    after: 10,
    label: 'Suggestions',
    only: 'member',
    hasContent: (people) => !!people?.suggestions.length,
    load: () => import('./strips/SuggestedFollows'),
  },
  { key: 'reels', after: 13, label: 'Reels', feature: 'reelsRail', load: () => import('./strips/ReelsRail') },
  {
    key: 'birthdays',
    after: 16,
    label: 'Birthdays',
    only: 'member',
    hasContent: (people) => !!people?.birthdays.length,
    load: () => import('./strips/BirthdaysStrip'),
  },
];

const NO_STRIPS: FeedStrip[] = [];

/** Returns the strips for the current list. "Following", "Mine", searches and filtered lists have none. */
export function visibleStrips(filter: FeedFilter, text: string, userId: string | null, hasSide: boolean) {
  const isOpen = filter.mode === 'upcoming' || filter.mode === 'all';
  if (!isOpen || hasActiveFilter(filter) || text.trim()) return NO_STRIPS;
  return FEED_STRIPS.filter(
    (strip) =>
      isForAudience(strip.only, userId) &&
      !(hasSide && strip.isInSideColumn) &&
      (!strip.feature || feature(strip.feature)),
  );
}
