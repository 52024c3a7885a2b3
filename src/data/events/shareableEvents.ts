import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { eventStart, localDay } from '../../core/time/time';
import { EVENT_WITH_AUTHOR, type Event } from '../records';
import { isUpcomingOrOngoing } from './eventHours';
import { normalizeEvent } from './normalizeEvent';

const MAX_EVENTS = 60;

/** The user's relation to an event. */
export type EventRelation = 'Going' | 'Maybe' | 'Yours' | 'Saved';

export interface ShareableEvent {
  event: Event;
  relation: EventRelation;
}

const isOpen = ({ event }: ShareableEvent) =>
  !event.deleted_at && event.status !== 'cancelled' && event.status !== 'deleted';
const startTimeOf = ({ event }: ShareableEvent) => eventStart(event)?.getTime() ?? 0;

/**
 * Returns events that the user may want to share: those with an RSVP, own and saved ones. Upcoming events
 * come first; undefined if a request fails.
 */
export async function readShareableEvents(userId: string, now = new Date()) {
  const today = localDay(now);
  const selectOwnEvents = () =>
    backendClient.from('events').select(EVENT_WITH_AUTHOR).eq('author_id', userId).is('deleted_at', null);
  const [rsvps, next, last, saved] = await Promise.all([
    callRead('readShareableEvents.rsvps', () =>
      backendClient
        .from('event_rsvps')
        .select(`status, events!inner(${EVENT_WITH_AUTHOR})`)
        .eq('user_id', userId)
        .in('status', ['going', 'maybe'])
        .gte('events.ends_on', today)
        .order('created_at', { ascending: false })
        .limit(MAX_EVENTS),
    ),
    // Read upcoming and past events separately, because hosts may have more than the limit.
    callRead('readShareableEvents.next', () =>
      selectOwnEvents().or(`ends_on.gte.${today},ends_on.is.null`).order('event_date').limit(MAX_EVENTS),
    ),
    callRead('readShareableEvents.last', () =>
      selectOwnEvents().lt('ends_on', today).order('event_date', { ascending: false }).limit(MAX_EVENTS),
    ),
    callRead('readShareableEvents.saved', () =>
      backendClient
        .from('saved_events')
        .select(`events!inner(${EVENT_WITH_AUTHOR})`)
        .eq('user_id', userId)
        .order('created_at', { ascending: false })
        .limit(MAX_EVENTS),
    ),
  ]);
  if (!rsvps || !next || !last || !saved) return undefined;

  const withRelation = (row: object, relation: EventRelation): ShareableEvent => ({
    event: normalizeEvent(row),
    relation,
  });
  const all = [
    ...rsvps
      .map(({ status, events }) => withRelation(events, status === 'going' ? 'Going' : 'Maybe'))
      .filter(({ event }) => isUpcomingOrOngoing(event, now)),
    ...[...next, ...last].map((row) => withRelation(row, 'Yours')),
    ...saved.map(({ events }) => withRelation(events, 'Saved')),
  ].filter(isOpen);
  const each = [...new Map(all.reverse().map((item) => [item.event.id, item])).values()];
  const upcoming = each.filter(({ event }) => isUpcomingOrOngoing(event, now));
  const past = each.filter((item) => !upcoming.includes(item));
  return [
    ...upcoming.sort((a, b) => startTimeOf(a) - startTimeOf(b)),
    ...past.sort((a, b) => startTimeOf(b) - startTimeOf(a)),
  ];
}
