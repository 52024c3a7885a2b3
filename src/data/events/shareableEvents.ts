import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { eventStart, localDay } from '../../core/time/time';
import { EVENT_WITH_AUTHOR, type Event } from '../records';
import { isAhead } from './eventHours';
import { normalizeEvent } from './normalizeEvent';

const MOST = 60;

/** How an event is the user's. */
export type Tie = 'Going' | 'Maybe' | 'Yours' | 'Saved';

export interface ShareableEvent {
  event: Event;
  tie: Tie;
}

const isOpen = ({ event }: ShareableEvent) =>
  !event.deleted_at && event.status !== 'cancelled' && event.status !== 'deleted';
const startOf = ({ event }: ShareableEvent) => eventStart(event)?.getTime() ?? 0;

/**
 * What somebody may want to show a friend: events they are going to, their own and those they saved. The next one
 * first, what is over last. Undefined when they could not be read.
 */
export async function readShareableEvents(userId: string, now = new Date()) {
  const today = localDay(now);
  const own = () =>
    backendClient.from('events').select(EVENT_WITH_AUTHOR).eq('author_id', userId).is('deleted_at', null);
  const [answers, next, last, saved] = await Promise.all([
    callRead('readShareableEvents.answers', () =>
      backendClient
        .from('event_rsvps')
        .select(`status, events!inner(${EVENT_WITH_AUTHOR})`)
        .eq('user_id', userId)
        .in('status', ['going', 'maybe'])
        .gte('events.ends_on', today)
        .order('created_at', { ascending: false })
        .limit(MOST),
    ),
    // Of a whole season the next ones, and of many years the last.
    callRead('readShareableEvents.next', () =>
      own().or(`ends_on.gte.${today},ends_on.is.null`).order('event_date').limit(MOST),
    ),
    callRead('readShareableEvents.last', () =>
      own().lt('ends_on', today).order('event_date', { ascending: false }).limit(MOST),
    ),
    callRead('readShareableEvents.saved', () =>
      backendClient
        .from('saved_events')
        .select(`events!inner(${EVENT_WITH_AUTHOR})`)
        .eq('user_id', userId)
        .order('created_at', { ascending: false })
        .limit(MOST),
    ),
  ]);
  if (!answers || !next || !last || !saved) return undefined;

  const tied = (row: object, tie: Tie): ShareableEvent => ({ event: normalizeEvent(row), tie });
  const all = [
    ...answers
      .map(({ status, events }) => tied(events, status === 'going' ? 'Going' : 'Maybe'))
      .filter(({ event }) => isAhead(event, now)),
    ...[...next, ...last].map((row) => tied(row, 'Yours')),
    ...saved.map(({ events }) => tied(events, 'Saved')),
  ].filter(isOpen);
  const each = [...new Map(all.reverse().map((one) => [one.event.id, one])).values()];
  const coming = each.filter(({ event }) => isAhead(event, now));
  const over = each.filter((one) => !coming.includes(one));
  return [...coming.sort((a, b) => startOf(a) - startOf(b)), ...over.sort((a, b) => startOf(b) - startOf(a))];
}
