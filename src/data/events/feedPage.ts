import { inList, quoted } from '../../core/backend/filters';
import { isAround, type Spot, spotOf } from '../../core/geo';
import { addDays, dateAt, eventEnd, eventStart, localDay } from '../../core/time/time';
import { keyOf } from '../kit/cacheKeys';
import type { Event } from '../records';
import { type Hosts, searchText, selectEvents } from './eventQuery';
import { normalizeEvents } from './normalizeEvent';
import { isOver, LONGEST_DAYS, lastDay, mayLead } from './whyClosed';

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
  /** Roughly where the viewer is. */
  userLat?: number | null;
  userLon?: number | null;
  userId?: string | null;
  /** Days, "YYYY-MM-DD". */
  dateRange?: { from?: string | null; to?: string | null } | null;
  /** The day on which "upcoming" was read from its start: its further pages are counted from there, also after midnight. */
  since?: string;
  /** A pull to refresh: nothing cached is good enough. */
  refresh?: boolean;
}

export type FeedEvent = Event & { _heatScore?: number };

export interface FeedPage {
  events: FeedEvent[];
  /** About how many there are in all; told with the first page of a search, of one's own and of followed hosts' events. */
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
  userLat,
  userLon,
  dateRange,
  since = 'any',
}: FeedRequest) {
  const range = dateRange ? `${dateRange.from ?? ''}_${dateRange.to ?? ''}` : since;
  const place = userLat && userLon ? `${userLat}_${userLon}` : 'anywhere';
  return keyOf('feed', mode, category, query, page, userId ?? 'anon', range, place);
}

/** What each day of the list begins with lies around this place; a search finds by day alone. */
export const nearOf = ({ mode, query, userLat, userLon }: FeedRequest): Spot | null =>
  mode === 'upcoming' && !searchText(query) ? spotOf({ lat: userLat, lon: userLon }) : null;

/** The categories that a feed filter finds; null for "all". The feed opens with that, and without the table of the others. */
export const kindsOf = async (category = 'all'): Promise<ReadonlySet<string> | null> =>
  category === 'all'
    ? null
    : import('./categoryFilters').then(
        ({ categoriesOfFilter }) => categoriesOfFilter(category),
        // Most events are filed under the filter's own key.
        () => new Set([category]),
      );

interface Narrowing {
  hosts?: Hosts | null;
  /** The categories that the chosen one finds. */
  kinds?: ReadonlySet<string> | null;
}

export function selectPage(
  request: FeedRequest,
  columns: string,
  author?: string,
  { hosts, kinds }: Narrowing = {},
) {
  const { page = 0, mode, userId, dateRange, since = localDay() } = request;
  const size = pageSize(mode);
  const text = searchText(request.query);
  const near = nearOf(request);
  let query = selectEvents(columns, {
    author,
    hosts,
    text,
    near,
    isNamed: mode === 'mine',
    count: page === 0 ? 'estimated' : undefined,
  }).range(page * size, (page + 1) * size - 1);
  if (kinds) query = query.or(`category.in.${inList(kinds)},categories.ov.{${[...kinds].map(quoted)}}`);
  const from = dateRange?.from ?? (mode === 'upcoming' ? since : null);
  if (from) query = query.gte('event_date', addDays(from, -LONGEST_DAYS)).gte('ends_on', from);
  if (dateRange?.to) query = query.lte('event_date', dateRange.to);
  if (near) return query;
  if (mode === 'upcoming')
    return query.order('event_date').order('stands_last').order('event_time').order('id');
  if (mode === 'mine')
    return query.eq('author_id', userId!).order('event_date', { ascending: false }).order('id');
  if (text) query = query.order('vibe_count', { ascending: false });
  else query = query.order(hosts ? 'is_over' : 'stands_last');
  return query.order('new_since', { ascending: false }).order('id');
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

/** How a list by day was asked for. */
export interface ByDay {
  /** The chosen days; without them it begins today. */
  days?: Days | null;
  /** Each day begins with what lies around this place, */
  near?: Spot | null;
  /** which was not known yet when the pages were asked for. */
  isByHour?: boolean;
}

/**
 * Where an event stands in such a list: by its day, with what lies far off behind the rest, new accounts' events that
 * nobody else has answered behind these, and by its hour.
 */
type Standing = readonly [day: string, behind: number, at: number];

const compare = (a: Standing, b: Standing) =>
  a[0] < b[0] ? -1 : a[0] > b[0] ? 1 : a[1] - b[1] || a[2] - b[2];

const firstDay = (days: Days | null | undefined, now: Date) => {
  const today = localDay(now);
  return days?.from && days.from > today ? days.from : today;
};

/** As the backend orders them. */
const listed = (event: Event, near?: Spot | null): Standing => [
  event.event_date ?? '',
  Number(!!event.stands_last) * 2 + Number(!!near && !isAround(near, event)),
  eventStart(event)?.getTime() ?? 0,
];

const laterOf = (...days: string[]) => days.sort()[1];

function standing(event: Event, { days, near }: ByDay, now: Date): Standing {
  const first = firstDay(days, now);
  const [day, behind, start] = listed(event, near);
  if (start > now.getTime()) return [laterOf(day, first), behind, start];
  // An exhibition of weeks would lead the list every evening: it stands behind the first one.
  return [first, behind, mayLead(event, now) ? start : dateAt(first, '24:00')!.getTime()];
}

const MOST_OF_HOST = 5;
/** Behind all that `listed` knows. */
const CROWD = 4;

/**
 * The order of time. Of one host five events stand in it a day, and more behind the others of that day: a shop that
 * enters fifty offers would be all that the app opens with.
 */
function placesOf(events: Event[], order: ByDay, now: Date) {
  const counts = new Map<string, number>();
  const inTurn = (one: { place: Standing }, other: { place: Standing }) => compare(one.place, other.place);
  return events
    .filter((event) => !isOver(event, now))
    .map((event) => ({ event, place: standing(event, order, now) }))
    .sort(inTurn)
    .map(({ event, place }) => {
      const [day, behind, at] = place;
      const host = `${day} ${event.author_id ?? event.id}`;
      const count = (counts.get(host) ?? 0) + 1;
      counts.set(host, count);
      return { event, place: count > MOST_OF_HOST ? ([day, behind + CROWD, at] as const) : place };
    })
    .sort(inTurn);
}

/** What runs, and then by start. What is over is none of it, whatever days were chosen. */
export const upcomingEvents = (events: Event[], order: ByDay = {}, now = new Date()): Event[] =>
  placesOf(events, order, now).map(({ event }) => event);

const lastListed = (events: Event[], near?: Spot | null) =>
  events
    .map((event) => listed(event, near))
    .reduce((last, one) => (compare(one, last) > 0 ? one : last), ['', 0, 0]);

/** The same while more is to come, without what will stand behind that. */
export function placedEvents(events: Event[], order: ByDay = {}, now = new Date()): Event[] {
  const first = firstDay(order.days, now);
  const [day, behind, at] = lastListed(events, order.isByHour ? null : order.near);
  const end: Standing = day < first ? [first, 0, at] : [day, behind, at];
  return placesOf(events, order, now).flatMap(({ event, place }) => (compare(place, end) <= 0 ? event : []));
}

/** Those that a page did not reach yet. */
export function eventsBehind(events: Event[], page: Event[], near?: Spot | null): Event[] {
  const last = lastListed(page, near);
  return events.filter((event) => compare(listed(event, near), last) > 0);
}

export const latestFirst = (events: Event[]) => [...events].sort((a, b) => byDay(b, a));
