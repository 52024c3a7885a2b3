import { useEffect, useEffectEvent, useState } from 'react';
import { useMinute } from '../../core/hooks/useMinute';
import { isOver } from '../../data/events/eventHours';
import { allOf, keyOf } from '../../data/kit/cacheKeys';
import { outdated } from '../../data/kit/outdated';
import { QueryCache } from '../../data/kit/queryCache';
import { useRead } from '../../data/kit/useRead';
import { TrendingManager } from '../../data/ranking/trendingManager';
import type { Event } from '../../data/records';
import { useBackOnline } from '../../device/network/useBackOnline';
import { eventStore, useStanding } from '../../eventkit/eventStore';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { readListed } from '../../eventkit/reads';
import { useAuth } from '../../shell/session/useAuth';
import type { ExploreShared } from './exploreContext';
import { happening, heroOf, isOfTheseDays } from './happening';
import { useLastShown } from './useLastShown';
import { usePlace } from './usePlace';

const NONE: ReadonlySet<string> = new Set();

/** What the first screen of Explore shows, and what all its sections share. */
export function useExplore(isInFront: boolean) {
  const userId = useAuth().user?.id ?? null;
  const now = useMinute();
  const [turn, setTurn] = useState(0);
  const [isPulled, setPulled] = useState(false);
  const [posted, setPosted] = useState<Event[]>([]);
  const stands = useStanding();
  const place = usePlace(isInFront, turn);

  const onNow = useLastShown('happening', () => readListed(TrendingManager.fetchHappeningNow), turn);
  const hot = useRead('hot', TrendingManager.fetchHotIds, String(turn));
  const learn = useEffectEvent((events: Event[]) => eventStore.learn(events, 0));
  useEffect(() => {
    if (onNow.state !== 'loading') setPulled(false);
    if (onNow.value) learn(onNow.value);
  }, [onNow.state, onNow.value]);

  const renew = () => {
    outdated('event', {});
    setTurn((before) => before + 1);
  };
  useLiveEvents({
    onPosted(event) {
      if (isOfTheseDays(event, new Date()))
        setPosted((before) => [event, ...before.filter(({ id }) => id !== event.id)]);
    },
    onMoved(event) {
      if (onNow.value?.some(({ id }) => id === event.id)) onNow.reload();
      setPosted((before) => before.map((one) => (one.id === event.id ? { ...one, ...event } : one)));
    },
    onMissed: renew,
  });
  useBackOnline(() => {
    if (onNow.state === 'error') renew();
  });

  const standing: ExploreShared['standing'] = (events) =>
    (events ?? []).filter((event) => stands(event) && !isOver(event, now));
  const loaded = standing(onNow.value);
  const fresh = standing(posted).filter((event) => isOfTheseDays(event, now));
  return {
    now,
    place,
    userId,
    turn,
    hotIds: hot.value ?? NONE,
    standing,
    state: onNow.state,
    isRefreshing: isPulled,
    events: happening(loaded, fresh, now),
    hero: heroOf([...loaded, ...fresh], now),
    renew,
    refresh() {
      setPulled(true);
      for (const key of [keyOf('photo_wall'), keyOf('trending_tags'), allOf('nearby_ravazu')])
        QueryCache.invalidate(key);
      renew();
    },
  };
}

export type Explore = ReturnType<typeof useExplore>;
