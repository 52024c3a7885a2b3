import { useEffect, useEffectEvent, useState } from 'react';
import { useMinute } from '../../core/hooks/useMinute';
import { outdated } from '../../data/kit/outdated';
import { useRead } from '../../data/kit/useRead';
import { TrendingManager } from '../../data/ranking/trendingManager';
import type { Event } from '../../data/records';
import { eventStore } from '../../eventkit/eventStore';
import { isOff } from '../../eventkit/isOff';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { useAuth } from '../../shell/session/useAuth';
import type { ExploreShared } from './exploreContext';
import { happening, heroOf, isOfTheseDays } from './moment';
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
  const [gone, setGone] = useState(NONE);
  const place = usePlace(isInFront, turn);

  const moment = useLastShown('happening', TrendingManager.fetchHappeningNow, turn);
  const hot = useRead('hot', TrendingManager.fetchHotIds, String(turn));
  const learn = useEffectEvent((events: Event[]) => eventStore.learn(events, 0));
  useEffect(() => {
    if (moment.state !== 'loading') setPulled(false);
    if (moment.value) learn(moment.value);
  }, [moment.state, moment.value]);

  const renew = () => {
    outdated('event', {});
    setTurn((before) => before + 1);
  };
  useLiveEvents({
    onPosted(event) {
      if (isOfTheseDays(event)) setPosted((before) => [event, ...before.filter(({ id }) => id !== event.id)]);
    },
    onChanged(event) {
      if (isOff(event)) setGone((before) => new Set(before).add(event.id));
    },
    onMissed: renew,
  });

  const standing: ExploreShared['standing'] = (events) => (events ?? []).filter(({ id }) => !gone.has(id));
  const loaded = standing(moment.value);
  const events = happening(loaded, standing(posted), now);
  return {
    now,
    place,
    userId,
    turn,
    hotIds: hot.value ?? NONE,
    standing,
    state: moment.state,
    isRefreshing: isPulled,
    events,
    hero: heroOf(happening(loaded, [], now)) ?? events[0] ?? null,
    renew,
    refresh() {
      setPulled(true);
      renew();
    },
  };
}

export type Explore = ReturnType<typeof useExplore>;
