import { tell } from '../core/tell';
import { shortDate } from '../core/time/dates';
import { whyClosed } from '../data/events/whyClosed';
import type { Event } from '../data/records';
import { placeAndCity } from './eventText';
import { hasMoved } from './hasMoved';
import { isOff } from './isOff';

/** What somebody goes by who says that they come. */
export const planOf = ({
  title,
  event_date,
  event_time,
  end_date,
  end_time,
  venue_name,
  lat,
  lon,
}: Partial<Event>) => ({ title, event_date, event_time, end_date, end_time, venue_name, lat, lon });

export type Plan = ReturnType<typeof planOf>;

const READING_MS = 8000;

/**
 * Tells what has become of an event since somebody without a connection said that they come. Its guests were told then;
 * whoever was none yet would stand at the old place.
 */
export function tellChanged(plan: Partial<Plan>, event: Event) {
  const title = event.title || plan.title || 'The Yolv';
  const closed = isOff(event) && whyClosed(event);
  if (closed) return tell(closed.replace('This Yolv', title), 'warning', READING_MS);
  const isElsewhere = plan.venue_name !== undefined && plan.venue_name !== event.venue_name;
  if (!isElsewhere && !hasMoved(plan, event)) return;
  const hours = [event.event_time, event.end_time].filter(Boolean).join(' – ');
  const facts = [shortDate(event.event_date, { weekday: true }), hours, placeAndCity(event)];
  tell(`New plans for ${title}: ${facts.filter(Boolean).join(', ')}.`, 'warning', READING_MS);
}
