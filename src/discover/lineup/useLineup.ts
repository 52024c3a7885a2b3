import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useMinute } from '../../core/hooks/useMinute';
import { localDay } from '../../core/time/time';
import type { DaysFilter } from '../../data/events/feeds/calendarManager';
import { outdated } from '../../data/kit/outdated';
import type { Event } from '../../data/records';
import { useBackOnline } from '../../device/network/useBackOnline';
import { eventStore, useStanding } from '../../eventkit/eventStore';
import { isCalledOff, isOff } from '../../eventkit/isOff';
import { isOfNewHost, useLiveEvents } from '../../eventkit/liveEvents';
import { openDoor, openSignIn } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { addMonths } from '../../ui/pickers/month';
import {
  daysOf,
  firstDay,
  inOrder,
  isInMonth,
  isListed,
  type LineupFilter,
  lastDay,
  monthFigures,
  monthOfDay,
} from './days';
import { useDayList } from './useDayList';
import { useMonth } from './useMonth';
import { useOwnAnswers } from './useOwnAnswers';

const SETTLED_MS = 300;

/** Everything the Lineup knows and does. */
export function useLineup() {
  const { user } = useAuth();
  const userId = user?.id ?? null;
  const now = useMinute();
  const today = localDay(now);
  // Null moves on with the clock.
  const [chosenDay, setChosenDay] = useState<string | null>(null);
  const [chosenMonth, setChosenMonth] = useState<string | null>(null);
  const [filter, setFilter] = useState<LineupFilter>({ which: 'all', category: 'all' });
  const [isMonthListed, setMonthListed] = useState(false);
  const [isPulled, setPulled] = useState(false);
  const [turn, setTurn] = useState(0);
  const readBeside = () => setTurn((before) => before + 1);
  const heard = useRef(new Set<string>());
  const isNews = (what: string) => !heard.current.has(what) && !!heard.current.add(what);

  const day = chosenDay ?? today;
  const month = monthOfDay(chosenMonth ?? today);
  const first = firstDay(month);
  const isOfDay = (event: Event) => daysOf(event).includes(day);
  const isOfMonth = ({ event_date }: Event) => !!event_date && isInMonth(event_date, month);
  const isOwn = filter.which === 'my_rsvps';
  const wanted = (from: string, to: string): DaysFilter => ({
    from,
    to,
    category: filter.category,
    freeOnly: filter.which === 'free',
  });

  const stands = useStanding();
  const own = useOwnAnswers(userId);
  const ownIds = new Set(own.answers.map(({ event }) => event.id));
  const numbers = useMonth(first);
  const ofDay = useDayList(isOwn ? null : wanted(day, day));
  const ofMonth = useDayList(isOwn || !isMonthListed ? null : wanted(first, lastDay(month)));

  /** Held back, it stands in nobody's list but that of who is going: they are let in. */
  const isHeld = ({ id }: Event) => {
    const event = eventStore.event(id);
    return !!event?.auto_hidden && !isCalledOff(event);
  };
  const ownList = (isWanted: (event: Event) => boolean, from: string) => {
    const events = own.answers
      .map(({ event }) => event)
      .filter(
        (event) => (stands(event) || isHeld(event)) && isListed(event, filter, ownIds) && isWanted(event),
      );
    return {
      state: own.state,
      rows: inOrder(events, now, from),
      total: events.length,
      hasMore: false,
      reload: own.reload,
    };
  };

  const add = (event: Event, isNew: boolean) => {
    if (!event.event_date || isOff(event) || !isListed(event, filter, ownIds)) return;
    if (isOfDay(event)) ofDay.add(event, isNew);
    if (isOfMonth(event)) ofMonth.add(event, isNew);
  };
  const renew = () => {
    outdated('event', {});
    numbers.reload();
    own.reload();
    ofDay.reload();
    ofMonth.reload();
    readBeside();
  };
  // However many events move at once, what they change is read once.
  const [moves, setMoves] = useState(0);
  const onMoved = useEffectEvent(renew);
  useEffect(() => {
    if (!moves) return;
    const timer = setTimeout(() => onMoved(), SETTLED_MS);
    return () => clearTimeout(timer);
  }, [moves]);

  const post = (event: Event) => {
    if (!isNews(`posted ${event.id}`)) return;
    numbers.count(event, 1);
    add(event, true);
    readBeside();
  };
  const answered = ({ id }: Event) => own.answers.find(({ event }) => event.id === id)?.event;
  const listed = ({ id }: Event) => [...ofDay.rows, ...ofMonth.rows].find((event) => event.id === id);

  const callOff = (event: Event) => {
    // Everything that happens to a cancelled event is told.
    if (!isNews(`off ${event.id}`)) return;
    outdated('event', { eventId: event.id });
    readBeside();
    if (listed(event)) numbers.count(event, -1);
    else if (isOfDay(event) || isOfMonth(event)) {
      // It may have been called off long ago: nobody here knows whether it was counted.
      numbers.reload();
      if (isOfDay(event)) ofDay.reload();
    }
  };

  useLiveEvents({
    onPosted: post,
    onChanged(event) {
      const known = answered(event);
      if (known && isOff(known) !== isOff(event)) setMoves((before) => before + 1);
      if (isOff(event)) callOff(event);
      else if (!listed(event) && !isOfNewHost(event)) add(event, false);
    },
    onMoved(event) {
      if (!listed(event) && !answered(event)) return;
      setMoves((before) => before + 1);
      if (!isOfDay(event)) ofDay.remove(event.id);
      if (!isOfMonth(event)) ofMonth.remove(event.id);
    },
    onMissed: renew,
  });
  useBackOnline(() => {
    if ([numbers, own, ofDay, ofMonth].some(({ state }) => state === 'error')) renew();
  });

  const isReading = numbers.state === 'loading' || (isOwn ? own.state === 'loading' : ofDay.isReading);
  if (isPulled && !isReading) setPulled(false);

  const select = (next: string) => {
    setChosenDay(next === today ? null : next);
    setChosenMonth(isInMonth(today, monthOfDay(next)) ? null : next);
  };

  return {
    userId,
    /** Raised whenever what stands beside the days is to be read anew. */
    turn,
    today,
    day,
    month,
    filter,
    setFilter,
    ownIds,
    numbers,
    dots: new Set(numbers.days.map((one) => one.day)),
    figures: monthFigures(numbers.days.filter((one) => numbers.isRead && isInMonth(one.day, month))),
    ofDay: isOwn ? ownList(isOfDay, day) : ofDay,
    ofMonth: isOwn ? ownList(isOfMonth, first) : ofMonth,
    /** Whether the whole month is listed below the day. */
    isMonthListed,
    toggleMonth: () => setMonthListed(!isMonthListed),
    /** Further rows: first of the day, then of the whole month. */
    more() {
      if (isOwn || ofDay.state !== 'ready') return;
      if (ofDay.hasMore) ofDay.more();
      else if (isMonthListed) ofMonth.more();
    },
    select,
    switchMonth: (by: number) => setChosenMonth(firstDay(addMonths(month, by))),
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
      openDoor('postEvent', {
        onCreated(event) {
          if (!event.id) return;
          post(event);
          if (event.event_date) select(event.event_date);
        },
      });
    },
  };
}

export type Lineup = ReturnType<typeof useLineup>;
