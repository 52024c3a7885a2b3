import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { logError } from '../core/backend/errorReport';
import { useLatest } from '../core/hooks/useLatest';
import { tell } from '../core/tell';
import { FeedManager } from '../data/events/feedManager';
import { type FeedPage, pageKey, placedEvents } from '../data/events/feedPage';
import { QueryCache } from '../data/kit/queryCache';
import { UserManager } from '../data/people/userManager';
import type { Event } from '../data/records';
import { eventStore } from '../eventkit/eventStore';
import { hasMoved, TIMES } from '../eventkit/hasMoved';
import { isOff } from '../eventkit/isOff';
import { createMarksReader } from '../eventkit/reads';
import { addByTime, type ByTime, behindPage } from './byTime';
import { readFeedCache, writeFeedCache } from './feedCache';
import { belongsInList, type FeedFilter, isRanked, OPENING_FILTER } from './filter';
import { appendPage, insertPosted, orderForGuest, renewInPlace, seededShuffle } from './order';
import { eventsForViewer, visibleTo } from './viewer';

const RECENT_MS = 120_000;
const CACHE_MS = 1000;
const FEW = 5;
const NO_EVENTS: Event[] = [];
/** What is asked for at the start. */
const OPENING_VIEW = JSON.stringify([OPENING_FILTER.mode, OPENING_FILTER.category, OPENING_FILTER.range, '']);

interface Loaded extends ByTime {
  /** What it was asked with; a list of another mode or person is never shown. */
  view: string;
  mode: FeedFilter['mode'];
  userId: string | null;
  /** The page to ask for next; 0 while only the last visit's list is there. */
  next: number;
  hasMore: boolean;
  turn: number;
  /** Came in since the list was read. */
  late?: string[];
  /** Left out for the viewer's age. */
  hidden?: Event[];
}

interface FeedListOptions {
  filter: FeedFilter;
  userId: string | null;
  /** False until it is known who is here. */
  isReady: boolean;
  interests: string[];
  refreshKey: number;
  /** The reader has just signed in for a card of this list. */
  keepsPlace: () => boolean;
}

/** Why it loads: the reader asked for it, the reader came to the end, or something else changed. */
type Reason = 'asked' | 'end' | 'change';

const NOTHING: Loaded = {
  view: '',
  mode: OPENING_FILTER.mode,
  userId: null,
  events: NO_EVENTS,
  next: 0,
  hasMore: true,
  turn: 0,
};

/** The first page, when it arrived before the feed was drawn. */
function arrivedPage(userId: string | null): Loaded | null {
  const { mode } = OPENING_FILTER;
  const page = QueryCache.get<FeedPage>(pageKey({ mode, userId }));
  if (!page?.events.length) return null;
  const events = visibleTo(userId, page.events);
  return {
    view: OPENING_VIEW,
    mode,
    userId,
    ...addByTime({ events: [] }, { events, hasMore: page.hasMore, days: null }),
    hidden: page.events.filter((event) => !events.includes(event)),
    next: 1,
    hasMore: page.hasMore,
    turn: 0,
  };
}

const without = (before: Loaded, id: string): Loaded => ({
  ...before,
  events: before.events.filter((event) => event.id !== id),
  waiting: before.waiting?.filter((event) => event.id !== id),
});

/** To its place in the order of time; behind all that is loaded it comes with its own page. */
function insertByTime({ hasMore }: Loaded, list: Event[], event: Event) {
  const next = insertPosted(list, event, true);
  return hasMore && next.at(-1) === event ? list : next;
}

/** An equal list stays the same object: nothing is drawn again. */
const keepSame = (before: Event[], next: Event[]) =>
  next.length === before.length && next.every((event, at) => event === before[at]) ? before : next;

/** The loaded events: paged, kept live, and in an order that stays put under the reader. */
export function useFeedList({ filter, userId, isReady, interests, refreshKey, keepsPlace }: FeedListOptions) {
  const [loaded, setLoaded] = useState<Loaded>(() => (isReady && arrivedPage(userId)) || NOTHING);
  const [busy, setBusy] = useState<Reason | null>('change');
  const [failed, setFailed] = useState(false);
  const [atEnd, setAtEnd] = useState(false);
  const [seed, setSeed] = useState(Date.now);
  const [reader] = useState(createMarksReader);
  /** When the page was asked for whose marks were read last: one out of the cache needs no others. */
  const marksFor = useRef<number | null | undefined>(null);
  const start = useLatest();
  const recent = useRef<{ event: Event; at: number }[]>([]);

  const { mode, category, range } = filter;
  const [isLong, setLong] = useState(false);
  // "Upcoming" mostly comes whole, and is searched here then.
  const query = mode === 'upcoming' && !isLong ? '' : filter.query.trim();
  const view = JSON.stringify([mode, category, range, query]);

  const load = async (reason: Reason, page = 0) => {
    const isLatest = start();
    const dealt = reason === 'asked' ? Date.now() : seed;
    setBusy(reason);
    setAtEnd(false);
    if (reason === 'asked') setSeed(dealt);
    const request = {
      page,
      category,
      query,
      mode,
      userId,
      dateRange: range,
      userInterests: interests,
    };
    try {
      const askedAt = Date.now();
      const followedIds = isRanked(mode) ? await UserManager.getFollowedIds(userId) : [];
      for (const id of followedIds) eventStore.learnFollow(id, true, askedAt);
      const answer = await FeedManager.fetchPage({ ...request, followedIds, refresh: reason === 'asked' });
      eventStore.learn(answer.events, answer.askedAt ?? 0);
      const seen = await eventsForViewer(userId, answer.events);
      if (!isLatest()) return;
      if (answer.failed) throw new Error('no page could be read');
      const left = answer.events.filter((event) => !seen.includes(event));
      const ordered = userId || mode === 'upcoming' ? seen : orderForGuest(seen);
      const events = isRanked(mode) ? seededShuffle(ordered, dealt) : ordered;
      const now = Date.now();
      recent.current = recent.current.filter(({ at }) => now - at <= RECENT_MS);
      const posted = recent.current.map(({ event }) => events.find(({ id }) => id === event.id) ?? event);

      const isByTime = mode === 'upcoming';
      if (isByTime && !query && !page) setLong(answer.hasMore);

      setLoaded((before) => {
        const next = { ...before, view, mode, userId, next: page + 1, hasMore: answer.hasMore, hidden: left };
        if (reason === 'end')
          return {
            ...next,
            ...(isByTime
              ? addByTime(before, { events, hasMore: answer.hasMore, days: range })
              : { events: appendPage(before.events, events) }),
            hidden: appendPage(before.hidden ?? [], left),
          };
        next.turn++;
        next.late = [];
        // A guest who signs in begins anew, unless they are in the middle of a card.
        const isSame = before.view === view && (before.userId === userId || (!before.userId && keepsPlace()));
        if (isByTime) {
          const later = reason === 'change' && isSame && before.next > 1 ? before : null;
          const { next: at, hasMore } = later ?? next;
          const all = later ? [...events, ...behindPage(later, events)] : events;
          const read = addByTime({ events: posted }, { events: all, hasMore, days: range });
          return { ...next, ...read, events: keepSame(before.events, read.events), next: at, hasMore };
        }
        const fresh = appendPage(posted, events);
        if (reason === 'asked' || !isSame || !before.events.length)
          return { ...next, waiting: [], events: keepSame(before.events, fresh) };
        const isWhole = before.next <= 1;
        return {
          ...next,
          events: keepSame(before.events, renewInPlace(before.events, fresh, isWhole, before.next === 0)),
          ...(!isWhole && { next: before.next, hasMore: before.hasMore }),
        };
      });
      setFailed(false);
      if (answer.hasMore) FeedManager.prefetchPage(request);
      // So little that the reader stands at the end already.
      const first = isByTime && answer.hasMore ? placedEvents(events, range) : events;
      if (first.length < FEW) setAtEnd(true);
      const isFresh = answer.askedAt !== marksFor.current;
      marksFor.current = answer.askedAt;
      reader.read(events, 0, userId, reason !== 'end' && isFresh);
    } catch (error) {
      if (!isLatest()) return;
      setFailed(true);
      logError('Feed.load', error, { mode, page });
      tell('Failed to load yolvs. Check your connection.', 'error');
    }
    if (isLatest()) setBusy(null);
  };

  // The end may come into view while a page is on its way, or a page may add next to nothing.
  const { next, hasMore } = loaded;
  const more = useEffectEvent(() => load('end', next));
  useEffect(() => {
    if (atEnd && !busy && !failed && hasMore && next) void more();
  }, [atEnd, busy, failed, hasMore, next]);

  const reload = useEffectEvent(() => load('change'));
  const ranking = isRanked(mode) ? interests.join() : '';
  useEffect(() => {
    if (isReady) void reload();
  }, [isReady, userId, view, ranking]);

  const pressed = useRef(refreshKey);
  useEffect(() => {
    if (pressed.current === refreshKey) return;
    pressed.current = refreshKey;
    FeedManager.invalidate();
    void reload();
  }, [refreshKey]);

  // The list of the last visit stands in until the first page arrives: it holds what this person may see.
  const standIn = useEffectEvent((events: Event[] | null) => {
    if (!events || view !== OPENING_VIEW) return;
    eventStore.learn(events, 0);
    setLoaded((before) =>
      before.events.length || before.next
        ? before
        : { view, mode, userId, events, next: 0, hasMore: false, turn: 0 },
    );
  });
  useEffect(() => {
    if (isReady) void readFeedCache(userId).then(standIn);
  }, [isReady, userId]);

  // Whoever has just signed out leaves a list behind that is none of a guest's.
  const isOwn = loaded.userId === userId;
  const isOpeningView = isOwn && view === OPENING_VIEW && loaded.view === view && loaded.next > 0;
  useEffect(() => {
    if (!isOpeningView || !loaded.events.length) return;
    const timer = setTimeout(() => void writeFeedCache(loaded.events, userId), CACHE_MS);
    return () => clearTimeout(timer);
  }, [isOpeningView, loaded.events, userId]);

  const insert = (event: Event, isOwn = false) =>
    setLoaded((before) =>
      before.view === view
        ? {
            ...before,
            late: [...(before.late ?? []), event.id],
            events:
              mode === 'upcoming' && !isOwn
                ? insertByTime(before, before.events, event)
                : insertPosted(before.events, event, false),
          }
        : before,
    );

  const isCurrent = loaded.mode === mode && (loaded.userId === userId || loaded.userId === null);
  return {
    /** Empty while another mode's or person's list is still the newest. */
    events: isCurrent ? loaded.events : NO_EVENTS,
    hasMore,
    busy,
    failed,
    /** Grows with every list that was read from its start. */
    turn: loaded.turn,
    late: loaded.late,
    hidden: (isCurrent && loaded.hidden) || NO_EVENTS,
    /** Somebody posted an event just now. */
    async onPosted(row: Event) {
      if (
        !row.id ||
        isOff(row) ||
        !belongsInList(row, filter, { userId, isFollowing: eventStore.isFollowing })
      )
        return;
      const event = await FeedManager.fetchSingle(row.id);
      if (event && (await eventsForViewer(userId, [event])).length) insert(event);
    },
    /** What is off leaves the list at once; what has moved to another time goes there. */
    onChanged(row: Event) {
      setLoaded((before) => {
        const others = without(before, row.id);
        if (isOff(row)) return others;
        const listed = before.events.find(({ id }) => id === row.id);
        if (!listed) return before;
        if (!hasMoved(listed, row) || before.mode !== 'upcoming') return before;
        const moved = { ...listed, ...Object.fromEntries(TIMES.map((name) => [name, row[name]])) };
        return { ...others, events: insertByTime(before, others.events, moved) };
      });
    },
    /** Deals and reads anew. */
    refresh: () => void load('asked'),
    /** Reads again after something was saved; what is shown keeps its place. */
    renew: () => void load('change'),
    /** The reader has come to this card. */
    onReached(id: string) {
      const at = loaded.events.findIndex((event) => event.id === id);
      // Until the reader's age is known, the list lacks some that belong to it.
      if (at >= 0) reader.read([...loaded.events, ...(loaded.hidden ?? [])], at, userId);
    },
    /** The reader comes to the end. */
    loadMore() {
      setAtEnd(true);
      setFailed(false);
    },
    remove(id: string) {
      recent.current = recent.current.filter(({ event }) => event.id !== id);
      setLoaded((before) => without(before, id));
    },
    /** An event posted from here stays in front for two minutes, whatever a page says. */
    addPosted(event: Event) {
      const others = recent.current.filter((entry) => entry.event.id !== event.id);
      recent.current = [{ event, at: Date.now() }, ...others];
      insert(event, true);
    },
  };
}
