import { useEffect, useEffectEvent } from 'react';
import { useMinute } from '../../core/hooks/useMinute';
import { FollowingFeedManager } from '../../data/events/feeds/followingFeedManager';
import { TRENDING_ROWS } from '../../data/events/feeds/openingRequests';
import { ReelsObservers } from '../../data/kit/observers';
import { persistedList } from '../../data/kit/persistedList';
import { usePages } from '../../data/kit/usePages';
import { useRead } from '../../data/kit/useRead';
import {
  ActivityFeedManager,
  type CrewAction,
  summarizeCrewActivity,
} from '../../data/people/activityFeedManager';
import { useProfileSignals } from '../../data/people/useProfileSignals';
import { UserManager } from '../../data/people/userManager';
import { fetchTrending, type TrendingItem } from '../../data/ranking/trendingList';
import type { Event } from '../../data/records';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import { readEventList } from '../../eventkit/eventReads';
import { useIsEventListed } from '../../eventkit/eventStore';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { ACTIVITY_LIST_OPTIONS, refetchStartOf } from './activityOrder';
import { sortByDay } from './sortByDay';

/** Debounces the refetch for activities that arrive together. */
const REFETCH_DEBOUNCE_MS = 1000;
const MAX_ACTIVITIES = 50;

const toPartialEvent = ({ event_id, event_date, event_time, venue_name, address, city }: TrendingItem) =>
  ({ id: event_id, event_date, event_time, venue_name, address, city }) as Event;

/** Activity, posts and plans of followed users, updated live. */
export function useCrewFeed(userId: string) {
  const now = useMinute();
  const isListed = useIsEventListed();
  const activities = usePages<CrewAction>(
    `deeds ${userId}`,
    () => ActivityFeedManager.fetchActivity(userId),
    {
      ...ACTIVITY_LIST_OPTIONS,
      persisted: persistedList(`@zuzez_crew_${userId}_deeds_v1`),
    },
  );
  const events = usePages<Event>(
    `crew's events ${userId}`,
    async () => {
      const page = await readEventList(
        () => FollowingFeedManager.fetch(userId),
        ({ events }) => events,
      );
      return page && sortByDay(page.events, new Date());
    },
    { isVisible: isListed, persisted: persistedList(`@zuzez_crew_${userId}_events_v1`) },
  );
  useLiveEvents({ onMissed: events.reload });
  const followed = useRead(userId, () => UserManager.readFollowedIds(userId));
  const trending = useRead('', () =>
    readEventList(
      () => fetchTrending(TRENDING_ROWS),
      (rows) => rows.map(toPartialEvent),
    ),
  );

  const reload = () => {
    for (const part of [activities, events, followed, trending]) part.reload();
  };

  const loadedActivities = useEffectEvent(() => activities.rows);
  const add = useEffectEvent((newer: CrewAction[]) => newer.forEach(activities.add));
  const onReturn = useEffectEvent(reload);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let earliestReport = '';
    const refetchNew = async () => {
      const since = refetchStartOf(loadedActivities(), earliestReport);
      timer = undefined;
      earliestReport = '';
      const newer = await ActivityFeedManager.fetchActivity(userId, { since });
      if (newer?.length) add(newer);
    };
    const end = ActivityFeedManager.watchActivity(
      userId,
      async (personId, at) => {
        // Read the follow list each time, as it may just have changed.
        if (!(await UserManager.getFollowedIds(userId)).includes(personId)) return;
        if (!earliestReport || Date.parse(at) < Date.parse(earliestReport)) earliestReport = at;
        timer ??= setTimeout(refetchNew, REFETCH_DEBOUNCE_MS);
      },
      () => onReturn(),
    );
    // Refetch after a block, because the response excludes blocked users.
    const endBlocks = ReelsObservers.subscribe('user_block_changed', () => onReturn());
    return () => {
      clearTimeout(timer);
      endBlocks();
      end();
    };
  }, [userId]);

  const people = [...new Set(activities.rows.flatMap(({ actor }) => actor?.id ?? []))];
  useProfileSignals('crew_feed_people', people, ({ is_online, last_seen }) => {
    // Offline without `last_seen`: the user may have switched to ghost mode, so refetch.
    if (!is_online && !last_seen) activities.reload();
  });

  const hasFailed = [activities, events].some(({ state }) => state === 'error');
  useWhenOnline(() => {
    if (hasFailed) reload();
  });

  return {
    ...summarizeCrewActivity(activities.rows, MAX_ACTIVITIES, now),
    now,
    events: events.rows,
    trending: (trending.value ?? []).filter(({ event_id, author_id }) =>
      isListed({ id: event_id, author_id }),
    ),
    followsNobody: followed.value?.length === 0,
    isLoading: [activities, events].some(({ state, rows }) => state === 'loading' && !rows.length),
    hasFailed,
    isRefreshing: activities.isRefreshing,
    reload,
    refresh() {
      activities.refresh();
      for (const part of [events, followed, trending]) part.reload();
    },
  };
}

export type CrewFeed = ReturnType<typeof useCrewFeed>;
