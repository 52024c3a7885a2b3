import { useNow } from '../core/hooks/useMinute';
import { isAgeMissing } from '../data/people/viewerAge';
import type { Event } from '../data/records';
import { useViewerPlace } from '../device/place/viewerPlace';
import { useLiveEvents } from '../eventkit/liveEvents';
import { useAuth } from '../shell/session/useAuth';
import { useFeedList } from './list/useFeedList';
import { shownEvents } from './order';
import { useFeedFilter } from './useFeedFilter';
import { useHiddenSoon } from './useHiddenSoon';
import { useTrending } from './useTrending';

const NO_INTERESTS: string[] = [];
const NONE: Event[] = [];
/** Events end on the quarter hour: so often the list is put in order again, just past it. */
const QUARTER = 15 * 60_000;

/** The feed's state: what is loaded, and what is shown of it. */
export function useFeed(refreshKey: number, keepsPlace: () => boolean) {
  const { user, profile, loading } = useAuth();
  const userId = user?.id ?? null;
  const isReady = !loading || !!user;
  const near = useViewerPlace();
  const narrowing = useFeedFilter();
  const { filter } = narrowing;
  const now = useNow((time) => Math.floor(time.getTime() / QUARTER) * QUARTER + 1);
  const interests = profile?.interests ?? NO_INTERESTS;
  const list = useFeedList({ filter, userId, isReady, interests, refreshKey, keepsPlace, now });
  const hiddenSoon = useHiddenSoon({ filter, userId, isReady, near });
  const trending = useTrending({ userId, isReady, needsEvents: filter.mode === 'all' });
  useLiveEvents({
    onPosted: (event: Event) => void list.onPosted(event),
    onMoved: list.onMoved,
    onMissed() {
      list.renew();
      trending.reload();
    },
  });

  // What a search has found is shown whole: the backend knows a city by more names than its events say.
  const left = list.isAnswered && filter.mode === 'upcoming' ? { ...filter, query: '' } : filter;

  const isPersonal = interests.length > 0;
  // Trending events mostly arrive before the page, whose first card would then push them down.
  const leading = isPersonal && list.busy && !list.events.length ? NONE : trending.events;

  // Nobody knows whether the viewer is old enough.
  const hidden = isAgeMissing(userId) ? shownEvents(list.hidden, [], left, near, now) : NONE;

  return {
    ...narrowing,
    userId,
    list,
    trending,
    shown: shownEvents(list.events, leading, left, near, now, isPersonal),
    hidden: hidden.length,
    /** Says which of them are near; null where none is. */
    hiddenSoon,
    find: (id: string) => [...list.events, ...trending.events].find((event) => event.id === id),
  };
}

export type Feed = ReturnType<typeof useFeed>;
