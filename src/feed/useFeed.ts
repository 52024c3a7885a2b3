import { useNow } from '../core/hooks/useMinute';
import { isAgeUnknown } from '../data/people/viewerAge';
import type { Event } from '../data/records';
import { useViewerLocation } from '../device/place/viewerLocation';
import { useLiveEvents } from '../eventkit/liveEvents';
import { useAuth } from '../shell/session/useAuth';
import { visibleFeedCards } from './feedOrder';
import { useFeedList } from './list/useFeedList';
import { useFeedFilter } from './useFeedFilter';
import { useHiddenEventsText } from './useHiddenEventsText';
import { useTrendingEvents } from './useTrendingEvents';

const NO_INTERESTS: string[] = [];
const NO_EVENTS: Event[] = [];
/** Events end on the quarter hour: so often the list is put in order again, just past it. */
const QUARTER_HOUR_MS = 15 * 60_000;

/** The feed's state: what is loaded, and what is shown of it. */
export function useFeed(refreshKey: number, keepsPlace: () => boolean) {
  const { user, profile, loading } = useAuth();
  const userId = user?.id ?? null;
  const isReady = !loading || !!user;
  const location = useViewerLocation();
  const filterState = useFeedFilter();
  const { filter } = filterState;
  const now = useNow((time) => Math.floor(time.getTime() / QUARTER_HOUR_MS) * QUARTER_HOUR_MS + 1);
  const interests = profile?.interests ?? NO_INTERESTS;
  const list = useFeedList({ filter, userId, isReady, interests, refreshKey, keepsPlace, now });
  const hiddenSoon = useHiddenEventsText({ filter, userId, isReady, near: location });
  const trending = useTrendingEvents({ userId, isReady, needsEvents: filter.mode === 'all' });
  useLiveEvents({
    onPosted: (event: Event) => void list.onPosted(event),
    onMoved: list.onMoved,
    onMissed() {
      list.renew();
      trending.reload();
    },
  });

  // What a search has found is shown whole: the backend knows a city by more names than its events say.
  const remainingFilter = list.isAnswered && filter.mode === 'upcoming' ? { ...filter, query: '' } : filter;

  const isPersonal = interests.length > 0;
  // Trending events mostly arrive before the page, whose first card would then push them down.
  const leadingEvents = isPersonal && list.busy && !list.events.length ? NO_EVENTS : trending.events;

  // Nobody knows whether the viewer is old enough.
  const hidden = isAgeUnknown(userId)
    ? visibleFeedCards(list.hidden, [], remainingFilter, location, now)
    : NO_EVENTS;

  return {
    ...filterState,
    userId,
    list,
    trending,
    shown: visibleFeedCards(list.events, leadingEvents, remainingFilter, location, now, isPersonal),
    hidden: hidden.length,
    /** Says which of them are near; null where none is. */
    hiddenSoon,
    find: (id: string) => [...list.events, ...trending.events].find((event) => event.id === id),
  };
}

export type FeedController = ReturnType<typeof useFeed>;
