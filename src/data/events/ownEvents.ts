import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { readAll } from '../kit/readAll';
import type { Page } from '../kit/usePages';
import { EVENT_WITH_AUTHOR, type Event } from '../records';
import { normalizeEvent } from './normalizeEvent';

type EventPage = Promise<Page<Event> | undefined>;

interface Answer {
  data: unknown[] | null;
  count: number | null;
  error: unknown;
}

const read = (label: string, ask: () => PromiseLike<Answer>): EventPage =>
  callRead(`OwnEvents.${label}`, async () => {
    const { data, count, error } = await ask();
    if (error) throw error;
    const rows = (data ?? []).map((row) => normalizeEvent(row as Event));
    return { rows, total: count ?? rows.length };
  });

/** The events behind somebody's rows of a table, the latest row first. */
const listed =
  (table: 'saved_events' | 'event_vibes' | 'event_roles', also: { role?: string } = {}) =>
  (userId: string, from: number, to: number) =>
    read(table, async () => {
      const { data, ...answer } = await backendClient
        .from(table as 'event_roles')
        .select(`events!inner(${EVENT_WITH_AUTHOR})`, { count: 'exact' })
        .match({ user_id: userId, ...also })
        .is('events.deleted_at', null)
        .order('created_at', { ascending: false })
        .order('id')
        .range(from, to);
      return { ...answer, data: data?.map(({ events }) => events) ?? null };
    });

/** Events that are somebody's in one way or another, from one place of the list to another. */
export const OwnEvents = {
  /** Posted and not called off, the latest first. */
  posted: (userId: string, from: number, to: number) =>
    read('posted', () =>
      backendClient
        .from('events')
        .select(EVENT_WITH_AUTHOR, { count: 'exact' })
        .eq('author_id', userId)
        .is('deleted_at', null)
        .neq('status', 'cancelled')
        .order('created_at', { ascending: false })
        .order('id')
        .range(from, to),
    ),
  saved: listed('saved_events'),
  vibed: listed('event_vibes'),
  coHosted: listed('event_roles', { role: 'co_host' }),
  /** What the signed-in person follows, sport or not; the last to happen first. */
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

const MOST = 3000;

/** What all events that somebody has posted show, the latest first; undefined when it could not be read. */
export const readOwnEventMedia = (userId: string) =>
  readAll('readOwnEventMedia', MOST, (from, to) =>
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
