import { addDays, localDay } from '../../core/time/time';
import { isOver } from '../../data/events/whyClosed';
import type { Event } from '../../data/records';
import { isOff } from '../../eventkit/isOff';

const SHOWN = 8;

const drawOf = ({ vibe_count, going }: Event) => vibe_count || going || 0;

/** What is on, with what was posted meanwhile in front; the list is the hottest first. */
export function happening(loaded: readonly Event[], posted: readonly Event[], now = new Date()) {
  const fresh = posted.filter(({ id }) => !loaded.some((one) => one.id === id));
  return [...fresh, ...loaded].filter((event) => !isOff(event) && !isOver(event, now)).slice(0, SHOWN);
}

/** The one that draws most; among equals the hotter one. */
export const heroOf = (loaded: readonly Event[]) =>
  loaded.reduce<Event | null>((best, event) => (best && drawOf(best) >= drawOf(event) ? best : event), null);

/** Whether an event that was heard of live belongs to these days. */
export const isOfTheseDays = (event: Event, now = new Date()) =>
  event.status === 'published' &&
  !isOff(event) &&
  !isOver(event, now) &&
  !!event.event_date &&
  event.event_date <= addDays(localDay(now), 1);
