import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { localDay } from '../../core/time/time';
import { readAll } from '../kit/readAll';
import type { Page } from '../kit/usePages';
import { EVENT_WITH_AUTHOR, type Event } from '../records';
import { normalizeEvent } from './normalizeEvent';

type EventPageResult = Promise<Page<Event> | undefined>;

interface EventsResponse {
  data: unknown[] | null;
  count: number | null;
  error: unknown;
}

const read = (label: string, request: () => PromiseLike<EventsResponse>): EventPageResult =>
  callRead(`OwnEvents.${label}`, async () => {
    const { data, count, error } = await request();
    if (error) throw error;
    const rows = (data ?? []).map((row) => normalizeEvent(row as Event));
    return { rows, total: count ?? rows.length };
  });

/** Returns a reader for the events behind a user's rows in a table, latest row first. */
const eventsListedIn =
  (table: 'saved_events' | 'event_vibes' | 'event_roles', filters: { role?: string } = {}) =>
  (userId: string, from: number, to: number) =>
    read(table, async () => {
      const { data, ...response } = await backendClient
        .from(table as 'event_roles')
        .select(`events!inner(${EVENT_WITH_AUTHOR})`, { count: 'exact' })
        .match({ user_id: userId, ...filters })
        .is('events.deleted_at', null)
        .order('created_at', { ascending: false })
        .order('id')
        .range(from, to);
      return { ...response, data: data?.map(({ events }) => events) ?? null };
    });

const selectPostedEvents = (userId: string) =>
  backendClient
    .from('events')
    .select(EVENT_WITH_AUTHOR, { count: 'exact' })
    .eq('author_id', userId)
    .is('deleted_at', null)
    .neq('status', 'cancelled');

/**
 * Lists of events that a user posted, saved, vibed, follows or helps to host. `from` and `to` are row
 * indexes.
 */
export const OwnEvents = {
  /** Returns posted events that aren't cancelled, latest first. */
  posted: (userId: string, from: number, to: number) =>
    read('posted', () =>
      selectPostedEvents(userId).order('created_at', { ascending: false }).order('id').range(from, to),
    ),
  saved: eventsListedIn('saved_events'),
  vibed: eventsListedIn('event_vibes'),
  coHosted: eventsListedIn('event_roles', { role: 'co_host' }),
  /** Returns the events that the signed-in user follows, including sport, latest date first. */
  followed: (_userId: string, from: number, to: number) =>
    read('followed', () =>
      backendClient
        .rpc('followed_events', undefined, { count: 'exact' })
        .select(EVENT_WITH_AUTHOR)
        .order('event_date', { ascending: false, nullsFirst: false })
        .order('id')
        .range(from, to),
    ),
};

/**
 * Returns a user's posted events that aren't cancelled: upcoming ones by date, then past ones, latest first.
 */
export const readHostedEvents = (userId: string, from: number, to: number) =>
  read('hosted', async () => {
    const today = localDay(new Date());
    // The position of the first past event depends on the number of upcoming ones, so each page reads both
    // lists from their start.
    const [upcoming, past] = await Promise.all([
      selectPostedEvents(userId)
        .or(`ends_on.gte.${today},ends_on.is.null`)
        .order('event_date')
        .order('event_time')
        .order('id')
        .range(0, to),
      selectPostedEvents(userId)
        .lt('ends_on', today)
        .order('event_date', { ascending: false })
        .order('event_time', { ascending: false })
        .order('id')
        .range(0, to),
    ]);
    return {
      error: upcoming.error ?? past.error,
      count: (upcoming.count ?? 0) + (past.count ?? 0),
      data: [...(upcoming.data ?? []), ...(past.data ?? [])].slice(from, to + 1),
    };
  });

const MAX_MEDIA_EVENTS = 3000;

/** Returns the media of all events that a user has posted, latest first; undefined if the request fails. */
export const readOwnEventMedia = (userId: string) =>
  readAll('readOwnEventMedia', MAX_MEDIA_EVENTS, (from, to) =>
    backendClient
      .from('events')
      .select('id, media, media_urls, cover_url')
      .eq('author_id', userId)
      .is('deleted_at', null)
      .neq('status', 'cancelled')
      .order('created_at', { ascending: false })
      .order('id')
      .range(from, to),
  );
