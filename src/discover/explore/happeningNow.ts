import { isWithinKm, type LatLon } from '../../core/geo';
import { addDays, eventStart, HOUR_MS, localDay } from '../../core/time/time';
import { canLeadList, isLongEvent, isOver, isProbablyOver } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { isEventUnavailable } from '../../eventkit/eventAvailability';

const MAX_EVENTS = 8;

const popularityOf = ({ vibe_count, going }: Event) => vibe_count || going || 0;

/**
 * Returns the sort rank: running events first, then by start time. Exhibitions of several weeks and this
 * morning's market come last.
 */
function startRank(event: Event, now: Date) {
  const start = eventStart(event)?.getTime() ?? 0;
  if (start > now.getTime()) return start;
  return canLeadList(event, now) ? 0 : Number.POSITIVE_INFINITY;
}

/** Moves events near the location to the start. */
export function nearbyFirst<E extends object>(events: readonly E[], near: LatLon | null): readonly E[] {
  if (!near) return events;
  const nearbyEvents = events.filter((event) => isWithinKm(near, event));
  return [...nearbyEvents, ...events.filter((event) => !nearbyEvents.includes(event))];
}

/** Returns running events, then the next ones, including newly posted events. Nearby events come first. */
export function happeningEventsOf(
  loaded: readonly Event[],
  postedEvents: readonly Event[],
  now: Date,
  near: LatLon | null,
) {
  const newEvents = postedEvents.filter(({ id }) => !loaded.some((loadedEvent) => loadedEvent.id === id));
  const events = [...newEvents, ...loaded]
    .filter((event) => !isEventUnavailable(event) && !isOver(event, now))
    .sort((a, b) =>
      startRank(a, now) < startRank(b, now) ? -1 : Number(startRank(a, now) > startRank(b, now)),
    );
  return nearbyFirst(events, near).slice(0, MAX_EVENTS);
}

const SOON_MS = 12 * HOUR_MS;

/** Returns the title of the list above: in quiet hours it begins with an event of tomorrow. */
export function happeningTitle([first]: readonly Event[], now: Date) {
  const start = first && eventStart(first);
  return start && start.getTime() > now.getTime() + SOON_MS ? 'Coming Up' : 'Happening Now';
}

/** Returns today's most popular event, or else one that runs for weeks, or else an event of a later day. */
export function heroEventOf(events: readonly Event[], now: Date) {
  const remainingEvents = events.filter((event) => !isEventUnavailable(event) && !isProbablyOver(event, now));
  const todaysEvents = remainingEvents.filter(
    ({ event_date }) => !!event_date && event_date <= localDay(now),
  );
  const shortEvents = todaysEvents.filter((event) => !isLongEvent(event));
  const candidates = [shortEvents, todaysEvents, remainingEvents].find(({ length }) => length) ?? [];
  return candidates.reduce<Event | null>(
    (mostPopular, event) =>
      mostPopular && popularityOf(mostPopular) >= popularityOf(event) ? mostPopular : event,
    null,
  );
}

/** Returns whether an event received in a live update belongs on this page. */
export const isCurrentEvent = (event: Event, now: Date) =>
  event.status === 'published' &&
  !isEventUnavailable(event) &&
  !isOver(event, now) &&
  !!event.event_date &&
  event.event_date <= addDays(localDay(now), 1);
