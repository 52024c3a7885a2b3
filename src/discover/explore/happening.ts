import { addDays, eventStart, localDay } from '../../core/time/time';
import { isLong, isOver, mayBeOver, mayLead } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { isOff } from '../../eventkit/isOff';

const SHOWN = 8;

const drawOf = ({ vibe_count, going }: Event) => vibe_count || going || 0;

/** What runs is next, then whatever begins soonest; an exhibition of weeks can wait, and the market of this morning. */
function turnOf(event: Event, now: Date) {
  const start = eventStart(event)?.getTime() ?? 0;
  if (start > now.getTime()) return start;
  return mayLead(event, now) ? 0 : Number.POSITIVE_INFINITY;
}

/** What is on, then what begins next, with what was posted meanwhile. */
export function happening(loaded: readonly Event[], posted: readonly Event[], now: Date) {
  const fresh = posted.filter(({ id }) => !loaded.some((one) => one.id === id));
  return [...fresh, ...loaded]
    .filter((event) => !isOff(event) && !isOver(event, now))
    .sort((a, b) => (turnOf(a, now) < turnOf(b, now) ? -1 : Number(turnOf(a, now) > turnOf(b, now))))
    .slice(0, SHOWN);
}

/** The one that draws most, of today while there is anything left today; among equals the first. */
export function heroOf(events: readonly Event[], now: Date) {
  const left = events.filter((event) => !isOff(event) && !mayBeOver(event, now));
  const ofToday = left.filter(({ event_date }) => !!event_date && event_date <= localDay(now));
  const short = ofToday.filter((event) => !isLong(event));
  const best = [short, ofToday, left].find(({ length }) => length) ?? [];
  return best.reduce<Event | null>(
    (most, event) => (most && drawOf(most) >= drawOf(event) ? most : event),
    null,
  );
}

/** Whether an event that was heard of live belongs to these days. */
export const isOfTheseDays = (event: Event, now: Date) =>
  event.status === 'published' &&
  !isOff(event) &&
  !isOver(event, now) &&
  !!event.event_date &&
  event.event_date <= addDays(localDay(now), 1);
