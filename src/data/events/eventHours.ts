import {
  DAY_MS,
  type EventTimes,
  eventEnd,
  eventStart,
  HOUR_MS,
  instantAt,
  likelyEnd,
} from '../../core/time/time';
import type { Event } from '../records';

type EventSchedule = Pick<Event, 'status' | 'event_date' | 'event_time' | 'end_date' | 'end_time'>;

/** Maximum length of an event, such as an exhibition. */
export const MAX_EVENT_DAYS = 366;
/** Events longer than this are treated as permanent offers, not as something to attend tonight. */
export const LONG_EVENT_MS = 3 * DAY_MS;

export const isLongEvent = (event: Omit<EventSchedule, 'status'>) =>
  Number(eventEnd(event)) - Number(eventStart(event)) > LONG_EVENT_MS;

/**
 * Returns the end of an event. Daytime events without an end last some hours, or as long as people are there.
 */
export const expectedEnd = (event: EventTimes & Partial<Pick<Event, 'here_count'>>) =>
  (event.here_count ? eventEnd : likelyEnd)(event);

export const isProbablyOver = (event: Event, now: Date) => Number(expectedEnd(event)) <= now.getTime();

/**
 * Returns whether the event may head a list. Permanent offers and events that are probably over rank lower.
 */
export const canLeadList = (event: Event, now: Date) => !isProbablyOver(event, now) && !isLongEvent(event);

/** Returns the last calendar day: for festivals the end date, for a night out the date on which it began. */
export const lastDayOf = ({ event_date, end_date }: Pick<Event, 'event_date' | 'end_date'>) =>
  end_date && event_date && end_date > event_date ? end_date : event_date;

/** Returns whether the event has started. Without a time, it starts at midnight. */
export const hasBegun = ({ event_date, event_time }: Partial<EventSchedule>, now: Date) =>
  !!event_date && (instantAt(event_date, event_time || '00:00') ?? now) <= now;

/**
 * Returns whether a reminder is possible: the event has a date and hasn't started. For events without a time,
 * the start must be more than an hour away, because their reminder comes earlier.
 */
export function canSetReminder(event: Partial<EventSchedule>, now: Date) {
  if (!event.event_date) return false;
  return event.event_time
    ? !hasBegun(event, now)
    : now.getTime() < Number(eventStart(event as EventTimes)) - HOUR_MS;
}

export const isOver = (event: Omit<EventSchedule, 'status'>, now: Date) => (eventEnd(event) ?? now) < now;

/**
 * Returns whether the door is closed. Guests can enter until six hours after the planned end, because parties
 * run late.
 */
export const isDoorClosed = (event: Omit<EventSchedule, 'status'>, now: Date) =>
  isOver(event, new Date(now.getTime() - 6 * HOUR_MS));

/** Returns whether guests can enter, from two hours before the start. */
export const isDoorOpen = (event: Omit<EventSchedule, 'status'>, now: Date) =>
  hasBegun(event, new Date(now.getTime() + 2 * HOUR_MS)) && !isDoorClosed(event, now);

/**
 * Returns when Touch Down opens: at midnight of the event's day, or two hours before the start if that is
 * earlier.
 */
const touchDownOpeningTime = (event: Partial<EventSchedule>) =>
  Math.min(Number(instantAt(event.event_date ?? '')), Number(eventStart(event)) - 2 * HOUR_MS);

/** Returns whether Touch Down has opened. Doesn't check whether the event is over. */
export const isTouchDownOpen = (event: Partial<EventSchedule>, now: Date) =>
  !event.event_date || touchDownOpeningTime(event) <= now.getTime();

/** Returns whether the event is upcoming, running, or ended less than an hour ago. */
export const isUpcomingOrOngoing = (event: Omit<EventSchedule, 'status'>, now: Date) =>
  !!event.event_date && !isOver(event, new Date(now.getTime() - HOUR_MS));

/** Returns why RSVPs and check-ins are closed, by the same rule as the backend; null if they are open. */
export function closedReason(event: EventSchedule, now: Date): string | null {
  if (event.status === 'cancelled') return 'This Yolv was cancelled';
  if (event.status === 'deleted') return 'This Yolv is no longer here';
  return isOver(event, now) ? 'This Yolv is over' : null;
}
