import { useEffect, useEffectEvent } from 'react';
import { useMinute } from '../../core/hooks/useMinute';
import { FollowingFeedManager } from '../../data/events/feeds/followingFeedManager';
import { TRENDING_ROWS } from '../../data/events/feeds/openingRequests';
import { keptUnder } from '../../data/kit/keptUnder';
import { ReelsObservers } from '../../data/kit/observers';
import { usePages } from '../../data/kit/usePages';
import { useRead } from '../../data/kit/useRead';
import { ActivityFeedManager, crewActivity, type Deed } from '../../data/people/activityFeedManager';
import { UserManager } from '../../data/people/userManager';
import { useSignals } from '../../data/people/useSignals';
import { fetchTrending, type TrendingItem } from '../../data/ranking/trendingList';
import type { Event } from '../../data/records';
import { useBackOnline } from '../../device/network/useBackOnline';
import { useStanding } from '../../eventkit/eventStore';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { readListed } from '../../eventkit/reads';
import { byDay } from './byDay';
import { askFrom, BY_LATEST } from './deeds';

/** What comes together is asked for once, and drawn once. */
const JOIN_MS = 1000;
const MOST = 50;

const whenAndWhere = ({ event_id, event_date, event_time, venue_name, address, city }: TrendingItem) =>
  ({ id: event_id, event_date, event_time, venue_name, address, city }) as Event;

/** What the people whom the user follows do, post and go to; new deeds come by themselves. */
export function useCrewFeed(userId: string) {
  const now = useMinute();
  const stands = useStanding();
  const deeds = usePages<Deed>(`deeds ${userId}`, () => ActivityFeedManager.fetchActivity(userId), {
    ...BY_LATEST,
    kept: keptUnder(`@zuzez_crew_${userId}_deeds_v1`),
  });
  const events = usePages<Event>(
    `crew's events ${userId}`,
    async () => {
      const page = await readListed(
        () => FollowingFeedManager.fetch(userId),
        ({ events }) => events,
      );
      return page && byDay(page.events, new Date());
    },
    { shows: stands, kept: keptUnder(`@zuzez_crew_${userId}_events_v1`) },
  );
  useLiveEvents({ onMissed: events.reload });
  const followed = useRead(userId, () => UserManager.readFollowedIds(userId));
  const trending = useRead('', () =>
    readListed(
      () => fetchTrending(TRENDING_ROWS),
      (rows) => rows.map(whenAndWhere),
    ),
  );

  const reload = () => {
    for (const part of [deeds, events, followed, trending]) part.reload();
  };

  const known = useEffectEvent(() => deeds.rows);
  const add = useEffectEvent((newer: Deed[]) => newer.forEach(deeds.add));
  const onReturn = useEffectEvent(reload);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let earliest = '';
    const ask = async () => {
      const since = askFrom(known(), earliest);
      timer = undefined;
      earliest = '';
      const newer = await ActivityFeedManager.fetchActivity(userId, { since });
      if (newer?.length) add(newer);
    };
    const end = ActivityFeedManager.watchDeeds(
      userId,
      async (personId, at) => {
        // Asked each time: somebody followed a minute ago counts.
        if (!(await UserManager.getFollowedIds(userId)).includes(personId)) return;
        if (!earliest || Date.parse(at) < Date.parse(earliest)) earliest = at;
        timer ??= setTimeout(ask, JOIN_MS);
      },
      () => onReturn(),
    );
    // Whoever was blocked is in none of it.
    const endBlocks = ReelsObservers.subscribe('user_block_changed', () => onReturn());
    return () => {
      clearTimeout(timer);
      endBlocks();
      end();
    };
  }, [userId]);

  const people = [...new Set(deeds.rows.flatMap(({ actor }) => actor?.id ?? []))];
  useSignals('crew_feed_people', people, ({ is_online, last_seen }) => {
    // Somebody who can be seen no longer: they may have vanished.
    if (!is_online && !last_seen) deeds.reload();
  });

  const hasFailed = [deeds, events].some(({ state }) => state === 'error');
  useBackOnline(() => {
    if (hasFailed) reload();
  });

  return {
    ...crewActivity(deeds.rows, MOST, now),
    now,
    events: events.rows,
    trending: (trending.value ?? []).filter(({ event_id, author_id }) => stands({ id: event_id, author_id })),
    followsNobody: followed.value?.length === 0,
    isLoading: [deeds, events].some(({ state, rows }) => state === 'loading' && !rows.length),
    hasFailed,
    isRefreshing: deeds.isRefreshing,
    reload,
    refresh() {
      deeds.refresh();
      for (const part of [events, followed, trending]) part.reload();
    },
  };
}

export type CrewFeed = ReturnType<typeof useCrewFeed>;
