import { shortDate } from '../core/time/dates';
import { showToast } from '../core/toast';
import { closedReason } from '../data/events/eventHours';
import type { Event } from '../data/records';
import { isEventUnavailable } from './eventAvailability';
import { venueAndCityOf } from './eventText';
import { hasTimeOrPlaceChanged, TIME_FIELDS } from './hasTimeOrPlaceChanged';

/** What somebody goes by who says that they come: the words, as a pin on the map may be set later. */
const PLAN_FIELDS = ['title', ...TIME_FIELDS, 'venue_name', 'address', 'city'] as const;

export type EventPlan = Partial<Pick<Event, (typeof PLAN_FIELDS)[number]>>;

/** As far as it is known: a card's row lacks some of it. */
export const eventPlanOf = (event: Event): EventPlan =>
  Object.fromEntries(
    PLAN_FIELDS.filter((name) => event[name] !== undefined).map((name) => [name, event[name]]),
  );

const TOAST_DURATION_MS = 8000;

/**
 * Tells what has become of an event since somebody without a connection said that they come. Its guests were told then;
 * whoever was none yet would stand at the old place.
 */
export function showEventChangeToast(plan: EventPlan, event: Event) {
  const title = event.title || plan.title || 'The Yolv';
  const closedText = isEventUnavailable(event) && closedReason(event, new Date());
  if (closedText) return showToast(closedText.replace('This Yolv', title), 'warning', TOAST_DURATION_MS);
  const before = { ...event, ...plan };
  if (venueAndCityOf(before) === venueAndCityOf(event) && !hasTimeOrPlaceChanged(before, event)) return;
  const hours = [event.event_time, event.end_time].filter(Boolean).join(' – ');
  const facts = [shortDate(event.event_date, { weekday: true }), hours, venueAndCityOf(event)];
  showToast(`New plans for ${title}: ${facts.filter(Boolean).join(', ')}.`, 'warning', TOAST_DURATION_MS);
}
