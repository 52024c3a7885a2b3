import { inList, quoted } from '../../core/backend/filters';
import { addDays, dateAt, eventEnd, eventStart, likelyEnd, localDay } from '../../core/time/time';
import { keyOf } from '../kit/cacheKeys';
import { eventScore, type ScoreOptions, sortByScore } from '../ranking/eventScore';
import type { Event } from '../records';
import { categoriesOfFilter } from './categoryFilters';
import { type Hosts, searchText, selectEvents } from './eventQuery';
import { normalizeEvents } from './normalizeEvent';
import { LONG, LONGEST_DAYS, lastDay } from './whyClosed';

export interface FeedRequest {
  /** From 0. */
  page?: number;
  /** A feed filter or a single category; "all" filters nothing. */
  category?: string;
  query?: string;
  /** "upcoming", "mine" and "following"; every other mode is the ranked feed. */
  mode?: string;
  /** Most important first. */
  userInterests?: string[];
  followedIds?: string[];
  userLat?: number | null;
  userLon?: number | null;
  userId?: string | null;
  /** Days, "YYYY-MM-DD". */
  dateRange?: { from?: string | null; to?: string | null } | null;
  /** A pull to refresh: nothing cached is good enough. */
  refresh?: boolean;
}

export type FeedEvent = Event & { _heatScore?: number };

export interface FeedPage {
  events: FeedEvent[];
  /** About how many there are in all; told with the first page. */
  total: number;
  page: number;
  hasMore: boolean;
  /** When it was asked for; a page may come out of the cache. */
  askedAt?: number;
  /** Nothing could be read: keep what is shown. */
  failed?: true;
}

export const PAGE_SIZE = 30;
const LARGE_PAGE_SIZE = 200;

/** These two lists are in the order of their days, mostly whole with one page, and not ranked. */
export const isByDay = (mode: string | undefined) => mode === 'upcoming' || mode === 'mine';
export const pageSize = (mode: string | undefined) => (isByDay(mode) ? LARGE_PAGE_SIZE : PAGE_SIZE);

export function pageKey({
  mode = 'drop',
  category = 'all',
  query = '',
  page = 0,
  userId,
  dateRange,
}: FeedRequest) {
  const range = dateRange ? `${dateRange.from ?? ''}_${dateRange.to ?? ''}` : 'any';
  return keyOf('feed', mode, category, query, page, userId ?? 'anon', range);
}

export function selectPage(request: FeedRequest, columns: string, author?: string, hosts?: Hosts) {
  const { page = 0, mode, category = 'all', userId, dateRange } = request;
  const size = pageSize(mode);
  const text = searchText(request.query);
  const wanted = categoriesOfFilter(category);
  let query = selectEvents(columns, {
    author,
    hosts,
    text,
    count: page === 0 ? 'estimated' : undefined,
  }).range(page * size, (page + 1) * size - 1);
  if (wanted) query = query.or(`category.in.${inList(wanted)},categories.ov.{${[...wanted].map(quoted)}}`);
  const from = dateRange?.from ?? (mode === 'upcoming' ? localDay() : null);
  if (from) query = query.gte('event_date', addDays(from, -LONGEST_DAYS)).gte('ends_on', from);
  if (dateRange?.to) query = query.lte('event_date', dateRange.to);
  if (mode === 'upcoming') return query.order('event_date').order('event_time').order('id');
  if (mode === 'mine')
    return query.eq('author_id', userId!).order('event_date', { ascending: false }).order('id');
  if (text) query = query.order('vibe_count', { ascending: false });
  return query.order('created_at', { ascending: false }).order('id');
}

/** What came from the backend, without what its reports have hidden. */
export const shownRows = (rows: Event[]) => normalizeEvents(rows.filter(({ auto_hidden }) => !auto_hidden));

const byDay = (a: Event, b: Event) => {
  const [first, second] = [a.event_date ?? '', b.event_date ?? ''];
  return first < second ? -1 : first > second ? 1 : 0;
};

/** One of its days is among these; a night belongs to the day after too, while it still runs. */
export function isInDays(event: Event, { from, to }: Days, now = new Date()) {
  const day = event.event_date?.slice(0, 10);
  if (!day) return true;
  const end = eventEnd(event);
  const isOn = day < localDay(now) && !!end && end > now;
  const days = [lastDay(event) ?? day, isOn ? localDay(now) : day];
  return (!from || days.some((last) => last >= from)) && (!to || day <= to);
}

export type Days = NonNullable<FeedRequest['dateRange']>;

/** What runs at a moment, then what is still to come, then what is over; and in each of them the moment it stands at. */
function placeInTime(event: Event, from: string, now: Date) {
  const [start, end] = [eventStart(event), likelyEnd(event)];
  if (!start || !end || start > now) return { stage: 1, at: start?.getTime() ?? 0 };
  if (end <= now) return { stage: 2, at: start.getTime() };
  const isLong = end.getTime() - start.getTime() > LONG;
  // An exhibition of weeks would lead the list every evening: it stands behind the first one.
  return isLong ? { stage: 1, at: dateAt(from, '24:00')!.getTime() } : { stage: 0, at: start.getTime() };
}

const firstDay = (days: Days | null | undefined, now: Date) => {
  const today = localDay(now);
  return days?.from && days.from > today ? days.from : today;
};

/**
 * The order of time: what runs stands first, then by start, and last what is over today. What was over before belongs
 * to chosen days alone.
 */
export function upcomingEvents(events: Event[], days?: Days | null, now = new Date()): Event[] {
  const today = localDay(now);
  return events
    .map((event) => ({ event, ...placeInTime(event, firstDay(days, now), now) }))
    .filter((one) => days || one.stage < 2 || (lastDay(one.event) ?? '') >= today)
    .sort((a, b) => a.stage - b.stage || a.at - b.at)
    .map(({ event }) => event);
}

/** The same while more is to come, without what will stand behind that: what is over, or waits for the evening. */
export function placedEvents(events: Event[], days?: Days | null, now = new Date()): Event[] {
  const last = Math.max(...events.map((event) => eventStart(event)?.getTime() ?? 0));
  return upcomingEvents(events, days, now).filter((event) => {
    const { stage, at } = placeInTime(event, firstDay(days, now), now);
    return stage < 2 && at <= last;
  });
}

export const latestFirst = (events: Event[]) => [...events].sort((a, b) => byDay(b, a));

const JITTER = 80;

/** The best for this person first, shaken a little so that the feed differs each time. */
export const rankEvents = (events: Event[], options: ScoreOptions, random = Math.random): FeedEvent[] =>
  sortByScore(
    events.map((event) => ({
      ...event,
      _heatScore: eventScore(event, options) + (random() - 0.5) * JITTER,
    })),
    (event) => event._heatScore,
  );
