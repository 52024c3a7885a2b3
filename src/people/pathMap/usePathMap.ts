import { useState } from 'react';
import { useRowFeed } from '../../core/backend/useRowFeed';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { giveStar } from '../../data/events/night/presence';
import { ownRowFeeds } from '../../data/kit/ownRowFeeds';
import { useRead } from '../../data/kit/useRead';
import { readPathMap } from '../../data/people/pathMap';
import { isOff } from '../../eventkit/isOff';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { useBlockNews } from '../person/useBlockNews';

const SHOWN = ['title', 'city', 'event_date', 'event_time', 'lat', 'lon'] as const;

/** Where the person plans to be and whom they meet, also after they answer or withdraw on another screen or device. */
export function usePathMap(userId: string) {
  const { state, value, reload } = useRead(userId, () => readPathMap(userId));
  const [isPulled, setPulled] = useState(false);
  const [given, setGiven] = useState<readonly string[]>([]);
  const change = useOptimistic();

  useRowFeed(`path_map_${userId}`, ownRowFeeds('event_rsvps', userId), {
    reload,
    resubscribe: true,
  });
  useLiveEvents({
    onChanged(event) {
      const known = value?.stops.find(({ event_id }) => event_id === event.id)?.events;
      // A vibe more changes nothing here.
      if (known && (isOff(event) || SHOWN.some((name) => name in event && event[name] !== known[name])))
        reload();
    },
    onMissed: reload,
  });
  useBlockNews(reload);
  if (isPulled && state !== 'loading') setPulled(false);

  return {
    state,
    isRead: !!value,
    stops: value?.stops ?? [],
    paths: value?.paths ?? [],
    crossings: value?.crossings ?? [],
    isStarred: (personId: string) => given.includes(personId) || !!value?.starredIds.includes(personId),
    star: (personId: string) =>
      void change({
        key: personId,
        apply: () => setGiven((ids) => [...ids, personId]),
        undo: () => setGiven((ids) => ids.filter((id) => id !== personId)),
        write: () => giveStar(userId, personId),
        message: 'Your star was not sent. Try again.',
      }),
    reload,
    isRefreshing: isPulled,
    refresh() {
      reload();
      setPulled(true);
    },
  };
}

export type PathMap = ReturnType<typeof usePathMap>;
