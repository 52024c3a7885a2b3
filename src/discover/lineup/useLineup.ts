import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useMinute } from '../../core/hooks/useMinute';
import { localDay } from '../../core/time/time';
import type { CalendarFilter } from '../../data/events/feeds/calendarManager';
import { invalidate } from '../../data/kit/invalidate';
import type { Event } from '../../data/records';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import { isCalledOff, isEventUnavailable } from '../../eventkit/eventAvailability';
import { eventStore, useIsEventListed } from '../../eventkit/eventStore';
import { isByUnfollowedNewHost, useLiveEvents } from '../../eventkit/liveEvents';
import { openScreen, openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { addMonths } from '../../ui/pickers/month';
import {
  firstDayOfMonth,
  isDayInMonth,
  type LineupFilter,
  lastDayOfMonth,
  listedDaysOf,
  matchesLineupFilter,
  monthOfDay,
  monthStatsOf,
  sortForLineup,
} from './lineupDays';
import { useDayEvents } from './useDayEvents';
import { useMonthCounts } from './useMonthCounts';
import { useOwnRsvps } from './useOwnRsvps';

const REFRESH_DELAY_MS = 300;

/** Returns the state and actions of the Lineup tab. */
export function useLineup() {
  const { user } = useAuth();
  const userId = user?.id ?? null;
  const now = useMinute();
  const today = localDay(now);
  // Null means the current day, which changes at midnight.
  const [chosenDay, setChosenDay] = useState<string | null>(null);
  const [chosenMonth, setChosenMonth] = useState<string | null>(null);
  const [filter, setFilter] = useState<LineupFilter>({ which: 'all', category: 'all' });
  const [isMonthListed, setMonthListed] = useState(false);
  const [isPulledToRefresh, setPulledToRefresh] = useState(false);
  const [refreshKey, setRefreshKey] = useState(0);
  const refreshOtherLists = () => setRefreshKey((before) => before + 1);
  const handledUpdates = useRef(new Set<string>());
  const isNewUpdate = (updateKey: string) =>
    !handledUpdates.current.has(updateKey) && !!handledUpdates.current.add(updateKey);

  const day = chosenDay ?? today;
  const month = monthOfDay(chosenMonth ?? today);
  const first = firstDayOfMonth(month);
  const isOfDay = (event: Event) => listedDaysOf(event).includes(day);
  const isOfMonth = ({ event_date }: Event) => !!event_date && isDayInMonth(event_date, month);
  const isOwn = filter.which === 'my_rsvps';
  const daysFilter = (from: string, to: string): CalendarFilter => ({
    from,
    to,
    category: filter.category,
    freeOnly: filter.which === 'free',
  });

  const isEventListed = useIsEventListed();
  const ownRsvps = useOwnRsvps(userId);
  const ownIds = new Set(ownRsvps.answers.map(({ event }) => event.id));
  const numbers = useMonthCounts(first);
  const dayEvents = useDayEvents(isOwn ? null : daysFilter(day, day));
  const monthEvents = useDayEvents(isOwn || !isMonthListed ? null : daysFilter(first, lastDayOfMonth(month)));

  /**
   * Returns whether the event is suspended by moderation. It stays visible to people who are going, since
   * they are still admitted.
   */
  const isSuspended = ({ id }: Event) => {
    const event = eventStore.event(id);
    return !!event?.auto_hidden && !isCalledOff(event);
  };
  const ownEventList = (isInPeriod: (event: Event) => boolean, from: string) => {
    const events = ownRsvps.answers
      .map(({ event }) => event)
      .filter(
        (event) =>
          (isEventListed(event) || isSuspended(event)) &&
          matchesLineupFilter(event, filter, ownIds) &&
          isInPeriod(event),
      );
    return {
      state: ownRsvps.state,
      rows: sortForLineup(events, now, from),
      total: events.length,
      hasMore: false,
      reload: ownRsvps.reload,
    };
  };

  const add = (event: Event, isNew: boolean) => {
    if (!event.event_date || isEventUnavailable(event) || !matchesLineupFilter(event, filter, ownIds)) return;
    if (isOfDay(event)) dayEvents.add(event, isNew);
    if (isOfMonth(event)) monthEvents.add(event, isNew);
  };
  const refetchAll = () => {
    invalidate('event', {});
    numbers.reload();
    ownRsvps.reload();
    dayEvents.reload();
    monthEvents.reload();
    refreshOtherLists();
  };
  // Many events may change at once: reload the affected data only once.
  const [moveCount, setMoveCount] = useState(0);
  const onEventsMoved = useEffectEvent(refetchAll);
  useEffect(() => {
    if (!moveCount) return;
    const timer = setTimeout(() => onEventsMoved(), REFRESH_DELAY_MS);
    return () => clearTimeout(timer);
  }, [moveCount]);

  const addPostedEvent = (event: Event) => {
    if (!isNewUpdate(`posted ${event.id}`)) return;
    numbers.count(event, 1);
    add(event, true);
    refreshOtherLists();
  };
  const findOwnRsvp = ({ id }: Event) => ownRsvps.answers.find(({ event }) => event.id === id)?.event;
  const findListedEvent = ({ id }: Event) =>
    [...dayEvents.rows, ...monthEvents.rows].find((event) => event.id === id);

  const handleCancelled = (event: Event) => {
    // A cancelled event sends an update for every change, so handle the first one only.
    if (!isNewUpdate(`off ${event.id}`)) return;
    invalidate('event', { eventId: event.id });
    refreshOtherLists();
    if (findListedEvent(event)) numbers.count(event, -1);
    else if (isOfDay(event) || isOfMonth(event)) {
      // The event may have been cancelled long ago, so it's unknown whether the counts include it.
      numbers.reload();
      if (isOfDay(event)) dayEvents.reload();
    }
  };

  useLiveEvents({
    onPosted: addPostedEvent,
    onChanged(event) {
      const knownRsvp = findOwnRsvp(event);
      if (knownRsvp && isEventUnavailable(knownRsvp) !== isEventUnavailable(event))
        setMoveCount((before) => before + 1);
      if (isEventUnavailable(event)) handleCancelled(event);
      else if (!findListedEvent(event) && !isByUnfollowedNewHost(event)) add(event, false);
    },
    onMoved(event) {
      if (!findListedEvent(event) && !findOwnRsvp(event)) return;
      setMoveCount((before) => before + 1);
      if (!isOfDay(event)) dayEvents.remove(event.id);
      if (!isOfMonth(event)) monthEvents.remove(event.id);
    },
    onMissed: refetchAll,
  });
  useWhenOnline(() => {
    if ([numbers, ownRsvps, dayEvents, monthEvents].some(({ state }) => state === 'error')) refetchAll();
  });

  const isReading =
    numbers.state === 'loading' || (isOwn ? ownRsvps.state === 'loading' : dayEvents.isReading);
  if (isPulledToRefresh && !isReading) setPulledToRefresh(false);

  const select = (next: string) => {
    setChosenDay(next === today ? null : next);
    setChosenMonth(isDayInMonth(today, monthOfDay(next)) ? null : next);
  };

  return {
    userId,
    /** Increases when the data next to the days must reload. */
    refreshKey,
    today,
    day,
    month,
    filter,
    setFilter,
    ownIds,
    numbers,
    daysWithEvents: new Set(numbers.days.map((dayCounts) => dayCounts.day)),
    monthStats: monthStatsOf(
      numbers.days.filter((dayCounts) => numbers.isRead && isDayInMonth(dayCounts.day, month)),
    ),
    dayEvents: isOwn ? ownEventList(isOfDay, day) : dayEvents,
    monthEvents: isOwn ? ownEventList(isOfMonth, first) : monthEvents,
    /** Whether the events of the whole month are listed below the day. */
    isMonthListed,
    toggleMonth: () => setMonthListed(!isMonthListed),
    /** Loads more rows: first of the day, then of the month. */
    more() {
      if (isOwn || dayEvents.state !== 'ready') return;
      if (dayEvents.hasMore) dayEvents.more();
      else if (isMonthListed) monthEvents.more();
    },
    select,
    switchMonth: (monthCount: number) => setChosenMonth(firstDayOfMonth(addMonths(month, monthCount))),
    goToToday() {
      setChosenDay(null);
      setChosenMonth(null);
    },
    isRefreshing: isPulledToRefresh,
    refresh() {
      setPulledToRefresh(true);
      refetchAll();
    },
    post() {
      if (!userId) return void openSignIn();
      openScreen('postEvent', {
        onCreated(event) {
          if (!event.id) return;
          addPostedEvent(event);
          if (event.event_date) select(event.event_date);
        },
      });
    },
  };
}

export type LineupState = ReturnType<typeof useLineup>;
