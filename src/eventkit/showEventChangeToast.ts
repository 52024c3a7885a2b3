import { shortDate } from '../core/time/dates';
import { showToast } from '../core/toast';
import { closedReason } from '../data/events/eventHours';
import type { Event } from '../data/records';
import { isEventUnavailable } from './eventAvailability';
import { venueAndCityOf } from './eventText';
import { EVENT_TIME_FIELDS, hasTimeOrPlaceChanged } from './hasTimeOrPlaceChanged';

/**
 * Fields that matter to people who are going. Excludes the coordinates: the host may correct them without
 * moving the event.
 */
const PLAN_FIELDS = ['title', ...EVENT_TIME_FIELDS, 'venue_name', 'address', 'city'] as const;

export type EventPlan = Partial<Pick<Event, (typeof PLAN_FIELDS)[number]>>;

/** Returns the plan fields that the event row contains. Rows of event cards lack some of them. */
export const eventPlanOf = (event: Event): EventPlan =>
  Object.fromEntries(
    PLAN_FIELDS.filter((name) => event[name] !== undefined).map((name) => [name, event[name]]),
  );

const TOAST_DURATION_MS = 8000;

/**
 * Shows what has changed since an RSVP was queued offline. Attendees were notified of the change, but this
 * RSVP had not arrived yet.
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
