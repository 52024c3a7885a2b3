import { tell } from '../core/tell';
import { shortDate } from '../core/time/dates';
import { whyClosed } from '../data/events/eventHours';
import type { Event } from '../data/records';
import { placeAndCity } from './eventText';
import { hasMoved, TIMES } from './hasMoved';
import { isOff } from './isOff';

/** What somebody goes by who says that they come: the words, as a pin on the map may be set later. */
const GOES_BY = ['title', ...TIMES, 'venue_name', 'address', 'city'] as const;

export type Plan = Partial<Pick<Event, (typeof GOES_BY)[number]>>;

/** As far as it is known: a card's row lacks some of it. */
export const planOf = (event: Event): Plan =>
  Object.fromEntries(GOES_BY.filter((name) => event[name] !== undefined).map((name) => [name, event[name]]));

const READING_MS = 8000;

/**
 * Tells what has become of an event since somebody without a connection said that they come. Its guests were told then;
 * whoever was none yet would stand at the old place.
 */
export function tellChanged(plan: Plan, event: Event) {
  const title = event.title || plan.title || 'The Yolv';
  const closed = isOff(event) && whyClosed(event, new Date());
  if (closed) return tell(closed.replace('This Yolv', title), 'warning', READING_MS);
  const before = { ...event, ...plan };
  if (placeAndCity(before) === placeAndCity(event) && !hasMoved(before, event)) return;
  const hours = [event.event_time, event.end_time].filter(Boolean).join(' – ');
  const facts = [shortDate(event.event_date, { weekday: true }), hours, placeAndCity(event)];
  tell(`New plans for ${title}: ${facts.filter(Boolean).join(', ')}.`, 'warning', READING_MS);
}
