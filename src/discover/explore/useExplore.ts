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
import { useViewerLocation } from '../../device/place/viewerLocation';
import { readEventList } from '../../eventkit/eventReads';
import { eventStore, useIsEventListed } from '../../eventkit/eventStore';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { useAuth } from '../../shell/session/useAuth';
import type { ExploreContextValue } from './exploreContext';
import { happeningEventsOf, heroEventOf, isCurrentEvent } from './happeningNow';
import { useReadWithOfflineCopy } from './useReadWithOfflineCopy';
import { useViewerPosition } from './useViewerPosition';

const NO_IDS: ReadonlySet<string> = new Set();

/** Loads the first screen of Explore and the state that its sections share. */
export function useExplore(isInFront: boolean) {
  const userId = useAuth().user?.id ?? null;
  const now = useMinute();
  const [refreshKey, setRefreshKey] = useState(0);
  const [isPulledToRefresh, setPulledToRefresh] = useState(false);
  const [postedEvents, setPostedEvents] = useState<Event[]>([]);
  const isListed = useIsEventListed();
  const place = useViewerPosition(isInFront, refreshKey);
  const near = useViewerLocation();

  const happeningNowQuery = useReadWithOfflineCopy(
    'happening',
    () => readEventList(() => TrendingManager.fetchHappeningNow(near)),
    near ? `${refreshKey} ${near.lat},${near.lon}` : refreshKey,
  );
  const hotQuery = useRead('hot', TrendingManager.fetchHotIds, String(refreshKey));
  const storeEvents = useEffectEvent((events: Event[]) => eventStore.learn(events, 0));
  useEffect(() => {
    if (happeningNowQuery.state !== 'loading') setPulledToRefresh(false);
    if (happeningNowQuery.value) storeEvents(happeningNowQuery.value);
  }, [happeningNowQuery.state, happeningNowQuery.value]);

  const refetchSections = () => {
    invalidate('event', {});
    setRefreshKey((before) => before + 1);
  };
  useLiveEvents({
    onPosted(event) {
      if (isCurrentEvent(event, new Date()))
        setPostedEvents((before) => [event, ...before.filter(({ id }) => id !== event.id)]);
    },
    onMoved(event) {
      if (happeningNowQuery.value?.some(({ id }) => id === event.id)) happeningNowQuery.reload();
      setPostedEvents((before) =>
        before.map((postedEvent) =>
          postedEvent.id === event.id ? { ...postedEvent, ...event } : postedEvent,
        ),
      );
    },
    onMissed: refetchSections,
  });
  useWhenOnline(() => {
    if (happeningNowQuery.state === 'error') refetchSections();
  });

  const onlyListed: ExploreContextValue['onlyListed'] = (events) =>
    (events ?? []).filter((event) => isListed(event) && !isOver(event, now));
  const loaded = onlyListed(happeningNowQuery.value);
  const newEvents = onlyListed(postedEvents).filter((event) => isCurrentEvent(event, now));
  return {
    now,
    place,
    userId,
    refreshKey,
    hotIds: hotQuery.value ?? NO_IDS,
    onlyListed,
    state: happeningNowQuery.state,
    isRefreshing: isPulledToRefresh,
    /** The viewer's approximate location, whose events come first in `events`. */
    near,
    events: happeningEventsOf(loaded, newEvents, now, near),
    hero: heroEventOf([...loaded, ...newEvents], now),
    refetchSections,
    refresh() {
      setPulledToRefresh(true);
      for (const key of [queryKey('photo_wall'), queryKey('trending_tags'), queryKeyPrefix('nearby_ravazu')])
        QueryCache.invalidate(key);
      refetchSections();
    },
  };
}

export type ExploreState = ReturnType<typeof useExplore>;
