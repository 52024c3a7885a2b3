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

/** The longest festival. */
export const MAX_EVENT_DAYS = 31;
/** Nobody has to go tonight to what lasts longer. */
export const LONG_EVENT_MS = 3 * DAY_MS;

export const isLongEvent = (event: Omit<EventSchedule, 'status'>) =>
  Number(eventEnd(event)) - Number(eventStart(event)) > LONG_EVENT_MS;

/** By day, what names no end lasts some hours, or as long as somebody is there. */
export const expectedEnd = (event: EventTimes & Partial<Pick<Event, 'here_count'>>) =>
  (event.here_count ? eventEnd : likelyEnd)(event);

export const isProbablyOver = (event: Event, now: Date) => Number(expectedEnd(event)) <= now.getTime();

/** What goes on for weeks stands behind what is on and what comes next, and so does what may be over by now. */
export const canLeadList = (event: Event, now: Date) => !isProbablyOver(event, now) && !isLongEvent(event);

/** The last calendar day of an event: of a festival its end, of a night the day on which it began. */
export const lastDayOf = ({ event_date, end_date }: Pick<Event, 'event_date' | 'end_date'>) =>
  end_date && event_date && end_date > event_date ? end_date : event_date;

/** From its start on, and without a time of day from midnight. */
export const hasBegun = ({ event_date, event_time }: Partial<EventSchedule>, now: Date) =>
  !!event_date && (instantAt(event_date, event_time || '00:00') ?? now) <= now;

/**
 * Nobody is reminded of what has begun, or has no day yet. Without a start time the reminder comes an hour before the
 * usual one.
 */
export function canSetReminder(event: Partial<EventSchedule>, now: Date) {
  if (!event.event_date) return false;
  return event.event_time
    ? !hasBegun(event, now)
    : now.getTime() < Number(eventStart(event as EventTimes)) - HOUR_MS;
}

/** Past its end. */
export const isOver = (event: Omit<EventSchedule, 'status'>, now: Date) => (eventEnd(event) ?? now) < now;

/** A night that goes well is longer than was said: so long guests are still let in, and hold up their tickets. */
export const isDoorClosed = (event: Omit<EventSchedule, 'status'>, now: Date) =>
  isOver(event, new Date(now.getTime() - 6 * HOUR_MS));

/** The first guests stand there two hours before it begins. */
export const isDoorOpen = (event: Omit<EventSchedule, 'status'>, now: Date) =>
  hasBegun(event, new Date(now.getTime() + 2 * HOUR_MS)) && !isDoorClosed(event, now);

/** On the day itself, and before midnight already where it begins soon after. */
const doorOpeningTime = (event: Partial<EventSchedule>) =>
  Math.min(Number(instantAt(event.event_date ?? '')), Number(eventStart(event)) - 2 * HOUR_MS);

/** Guests arrive there, unless it is over. */
export const canArrive = (event: Partial<EventSchedule>, now: Date) =>
  !event.event_date || doorOpeningTime(event) <= now.getTime();

/** Still to come, running, or over for less than an hour. */
export const isUpcomingOrOngoing = (event: Omit<EventSchedule, 'status'>, now: Date) =>
  !!event.event_date && !isOver(event, new Date(now.getTime() - HOUR_MS));

/** Why nobody answers or arrives there any more, by the backend's own rule; null while an event stands. */
export function closedReason(event: EventSchedule, now: Date): string | null {
  if (event.status === 'cancelled') return 'This Yolv was cancelled';
  if (event.status === 'deleted') return 'This Yolv is no longer here';
  return isOver(event, now) ? 'This Yolv is over' : null;
}
