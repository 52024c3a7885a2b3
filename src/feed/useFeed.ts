import { useNow } from '../core/hooks/useMinute';
import { isViewerAgeUnknown } from '../data/people/viewerAge';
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
/** Sort the list again every 15 minutes, because most events end on the quarter hour. */
const QUARTER_HOUR_MS = 15 * 60_000;

/** Returns the feed's data and the cards to show. */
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
      list.refetch();
      trending.reload();
    },
  });

  // Don't filter search results again: the backend finds cities by names that the event rows don't contain.
  const remainingFilter = list.isAnswered && filter.mode === 'upcoming' ? { ...filter, query: '' } : filter;

  const isPersonal = interests.length > 0;
  // Wait for the first page: its first card would otherwise push down the trending events, which usually
  // arrive earlier.
  const leadingEvents = isPersonal && list.busy && !list.events.length ? NO_EVENTS : trending.events;

  // Without a known age, count the events that are hidden.
  const hidden = isViewerAgeUnknown(userId)
    ? visibleFeedCards(list.hidden, [], remainingFilter, location, now)
    : NO_EVENTS;

  return {
    ...filterState,
    userId,
    list,
    trending,
    shown: visibleFeedCards(list.events, leadingEvents, remainingFilter, location, now, isPersonal),
    hidden: hidden.length,
    /** Text about hidden events nearby; null if there are none. */
    hiddenSoon,
    findEvent: (id: string) => [...list.events, ...trending.events].find((event) => event.id === id),
  };
}

export type FeedController = ReturnType<typeof useFeed>;
