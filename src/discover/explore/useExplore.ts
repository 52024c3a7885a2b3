import { useEffect, useEffectEvent, useState } from 'react';
import { useMinute } from '../../core/hooks/useMinute';
import { isOver } from '../../data/events/eventHours';
import { queryKey, queryKeyPrefix } from '../../data/kit/cacheKeys';
import { invalidate } from '../../data/kit/invalidate';
import { QueryCache } from '../../data/kit/queryCache';
import { useRead } from '../../data/kit/useRead';
import { TrendingManager } from '../../data/ranking/trendingManager';
import type { Event } from '../../data/records';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import { readEventList } from '../../eventkit/eventReads';
import { eventStore, useIsEventListed } from '../../eventkit/eventStore';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { useAuth } from '../../shell/session/useAuth';
import type { ExploreContextValue } from './exploreContext';
import { happeningNow, heroEventOf, isCurrentEvent } from './happeningNow';
import { useReadWithOfflineCopy } from './useReadWithOfflineCopy';
import { useViewerPosition } from './useViewerPosition';

const NO_IDS: ReadonlySet<string> = new Set();

/** Loads the first screen of Explore and the state that its sections share. */
export function useExplore(isInFront: boolean) {
  const userId = useAuth().user?.id ?? null;
  const now = useMinute();
  const [refreshKey, setRefreshKey] = useState(0);
  const [isPulled, setPulled] = useState(false);
  const [postedEvents, setPostedEvents] = useState<Event[]>([]);
  const isListed = useIsEventListed();
  const place = useViewerPosition(isInFront, refreshKey);

  const onNow = useReadWithOfflineCopy(
    'happening',
    () => readEventList(TrendingManager.fetchHappeningNow),
    refreshKey,
  );
  const hot = useRead('hot', TrendingManager.fetchHotIds, String(refreshKey));
  const learn = useEffectEvent((events: Event[]) => eventStore.learn(events, 0));
  useEffect(() => {
    if (onNow.state !== 'loading') setPulled(false);
    if (onNow.value) learn(onNow.value);
  }, [onNow.state, onNow.value]);

  const renew = () => {
    invalidate('event', {});
    setRefreshKey((before) => before + 1);
  };
  useLiveEvents({
    onPosted(event) {
      if (isCurrentEvent(event, new Date()))
        setPostedEvents((before) => [event, ...before.filter(({ id }) => id !== event.id)]);
    },
    onMoved(event) {
      if (onNow.value?.some(({ id }) => id === event.id)) onNow.reload();
      setPostedEvents((before) =>
        before.map((postedEvent) =>
          postedEvent.id === event.id ? { ...postedEvent, ...event } : postedEvent,
        ),
      );
    },
    onMissed: renew,
  });
  useWhenOnline(() => {
    if (onNow.state === 'error') renew();
  });

  const onlyListed: ExploreContextValue['onlyListed'] = (events) =>
    (events ?? []).filter((event) => isListed(event) && !isOver(event, now));
  const loaded = onlyListed(onNow.value);
  const fresh = onlyListed(postedEvents).filter((event) => isCurrentEvent(event, now));
  return {
    now,
    place,
    userId,
    refreshKey,
    hotIds: hot.value ?? NO_IDS,
    onlyListed,
    state: onNow.state,
    isRefreshing: isPulled,
    events: happeningNow(loaded, fresh, now),
    hero: heroEventOf([...loaded, ...fresh], now),
    renew,
    refresh() {
      setPulled(true);
      for (const key of [queryKey('photo_wall'), queryKey('trending_tags'), queryKeyPrefix('nearby_ravazu')])
        QueryCache.invalidate(key);
      renew();
    },
  };
}

export type ExploreState = ReturnType<typeof useExplore>;
