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

/** State and actions of the Lineup tab. */
export function useLineup() {
  const { user } = useAuth();
  const userId = user?.id ?? null;
  const now = useMinute();
  const today = localDay(now);
  // Null means today, also after midnight.
  const [chosenDay, setChosenDay] = useState<string | null>(null);
  const [chosenMonth, setChosenMonth] = useState<string | null>(null);
  const [filter, setFilter] = useState<LineupFilter>({ which: 'all', category: 'all' });
  const [isMonthListed, setMonthListed] = useState(false);
  const [isPulled, setPulled] = useState(false);
  const [refreshKey, setRefreshKey] = useState(0);
  const readBeside = () => setRefreshKey((before) => before + 1);
  const handledUpdates = useRef(new Set<string>());
  const isNews = (what: string) => !handledUpdates.current.has(what) && !!handledUpdates.current.add(what);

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
  const ofDay = useDayEvents(isOwn ? null : daysFilter(day, day));
  const ofMonth = useDayEvents(isOwn || !isMonthListed ? null : daysFilter(first, lastDayOfMonth(month)));

  /** Suspended events stay visible only to people who are going, since they are still admitted. */
  const isHeld = ({ id }: Event) => {
    const event = eventStore.event(id);
    return !!event?.auto_hidden && !isCalledOff(event);
  };
  const ownList = (isWanted: (event: Event) => boolean, from: string) => {
    const events = ownRsvps.answers
      .map(({ event }) => event)
      .filter(
        (event) =>
          (isEventListed(event) || isHeld(event)) &&
          matchesLineupFilter(event, filter, ownIds) &&
          isWanted(event),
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
    if (isOfDay(event)) ofDay.add(event, isNew);
    if (isOfMonth(event)) ofMonth.add(event, isNew);
  };
  const renew = () => {
    invalidate('event', {});
    numbers.reload();
    ownRsvps.reload();
    ofDay.reload();
    ofMonth.reload();
    readBeside();
  };
  // Many events may change at once: reload the affected data only once.
  const [moves, setMoves] = useState(0);
  const onMoved = useEffectEvent(renew);
  useEffect(() => {
    if (!moves) return;
    const timer = setTimeout(() => onMoved(), REFRESH_DELAY_MS);
    return () => clearTimeout(timer);
  }, [moves]);

  const post = (event: Event) => {
    if (!isNews(`posted ${event.id}`)) return;
    numbers.count(event, 1);
    add(event, true);
    readBeside();
  };
  const answered = ({ id }: Event) => ownRsvps.answers.find(({ event }) => event.id === id)?.event;
  const listed = ({ id }: Event) => [...ofDay.rows, ...ofMonth.rows].find((event) => event.id === id);

  const callOff = (event: Event) => {
    // A cancelled event sends an update for every change, so handle the first one only.
    if (!isNews(`off ${event.id}`)) return;
    invalidate('event', { eventId: event.id });
    readBeside();
    if (listed(event)) numbers.count(event, -1);
    else if (isOfDay(event) || isOfMonth(event)) {
      // The event may have been cancelled long ago, so it's unknown whether the counts include it.
      numbers.reload();
      if (isOfDay(event)) ofDay.reload();
    }
  };

  useLiveEvents({
    onPosted: post,
    onChanged(event) {
      const knownRsvp = answered(event);
      if (knownRsvp && isEventUnavailable(knownRsvp) !== isEventUnavailable(event))
        setMoves((before) => before + 1);
      if (isEventUnavailable(event)) callOff(event);
      else if (!listed(event) && !isByUnfollowedNewHost(event)) add(event, false);
    },
    onMoved(event) {
      if (!listed(event) && !answered(event)) return;
      setMoves((before) => before + 1);
      if (!isOfDay(event)) ofDay.remove(event.id);
      if (!isOfMonth(event)) ofMonth.remove(event.id);
    },
    onMissed: renew,
  });
  useWhenOnline(() => {
    if ([numbers, ownRsvps, ofDay, ofMonth].some(({ state }) => state === 'error')) renew();
  });

  const isReading = numbers.state === 'loading' || (isOwn ? ownRsvps.state === 'loading' : ofDay.isReading);
  if (isPulled && !isReading) setPulled(false);

  const select = (next: string) => {
    setChosenDay(next === today ? null : next);
    setChosenMonth(isDayInMonth(today, monthOfDay(next)) ? null : next);
  };

  return {
    userId,
    /** Increases when the data next to the days must reload. */
    turn: refreshKey,
    today,
    day,
    month,
    filter,
    setFilter,
    ownIds,
    numbers,
    dots: new Set(numbers.days.map((dayCounts) => dayCounts.day)),
    figures: monthStatsOf(
      numbers.days.filter((dayCounts) => numbers.isRead && isDayInMonth(dayCounts.day, month)),
    ),
    ofDay: isOwn ? ownList(isOfDay, day) : ofDay,
    ofMonth: isOwn ? ownList(isOfMonth, first) : ofMonth,
    /** Whether the events of the whole month are listed below the day. */
    isMonthListed,
    toggleMonth: () => setMonthListed(!isMonthListed),
    /** Loads more rows: first of the day, then of the month. */
    more() {
      if (isOwn || ofDay.state !== 'ready') return;
      if (ofDay.hasMore) ofDay.more();
      else if (isMonthListed) ofMonth.more();
    },
    select,
    switchMonth: (by: number) => setChosenMonth(firstDayOfMonth(addMonths(month, by))),
    goToToday() {
      setChosenDay(null);
      setChosenMonth(null);
    },
    isRefreshing: isPulled,
    refresh() {
      setPulled(true);
      renew();
    },
    post() {
      if (!userId) return void openSignIn();
      openScreen('postEvent', {
        onCreated(event) {
          if (!event.id) return;
          post(event);
          if (event.event_date) select(event.event_date);
        },
      });
    },
  };
}

export type LineupState = ReturnType<typeof useLineup>;
