import { DAY, dateAt, type EventTimes, eventEnd, eventStart, HOUR, likelyEnd } from '../../core/time/time';
import type { Event } from '../records';

type Facts = Pick<Event, 'status' | 'event_date' | 'event_time' | 'end_date' | 'end_time'>;

/** The longest festival. */
export const LONGEST_DAYS = 31;
/** Nobody has to go tonight to what lasts longer. */
export const LONG = 3 * DAY;

export const isLong = (event: Omit<Facts, 'status'>) =>
  Number(eventEnd(event)) - Number(eventStart(event)) > LONG;

/** By day, what names no end lasts some hours, or as long as somebody is there. */
export const apparentEnd = (event: EventTimes & Partial<Pick<Event, 'here_count'>>) =>
  (event.here_count ? eventEnd : likelyEnd)(event);

export const mayBeOver = (event: Event, now: Date) => Number(apparentEnd(event)) <= now.getTime();

/** What goes on for weeks stands behind what is on and what comes next, and so does what may be over by now. */
export const mayLead = (event: Event, now: Date) => !mayBeOver(event, now) && !isLong(event);

/** The last calendar day of an event: of a festival its end, of a night the day on which it began. */
export const lastDay = ({ event_date, end_date }: Pick<Event, 'event_date' | 'end_date'>) =>
  end_date && event_date && end_date > event_date ? end_date : event_date;

/** From its start on, and without a time of day from midnight. */
export const hasBegun = ({ event_date, event_time }: Partial<Facts>, now: Date) =>
  !!event_date && (dateAt(event_date, event_time || '00:00') ?? now) <= now;

/**
 * Nobody is reminded of what has begun, or has no day yet. Without a start time the reminder comes an hour before the
 * usual one.
 */
export function takesReminders(event: Partial<Facts>, now: Date) {
  if (!event.event_date) return false;
  return event.event_time
    ? !hasBegun(event, now)
    : now.getTime() < Number(eventStart(event as EventTimes)) - HOUR;
}

/** Past its end. */
export const isOver = (event: Omit<Facts, 'status'>, now: Date) => (eventEnd(event) ?? now) < now;

/** A night that goes well is longer than was said: so long guests are still let in, and hold up their tickets. */
export const isDoorShut = (event: Omit<Facts, 'status'>, now: Date) =>
  isOver(event, new Date(now.getTime() - 6 * HOUR));

/** The first guests stand there two hours before it begins. */
export const isDoorOpen = (event: Omit<Facts, 'status'>, now: Date) =>
  hasBegun(event, new Date(now.getTime() + 2 * HOUR)) && !isDoorShut(event, now);

/** On the day itself, and before midnight already where it begins soon after. */
const doorOpens = (event: Partial<Facts>) =>
  Math.min(Number(dateAt(event.event_date ?? '')), Number(eventStart(event)) - 2 * HOUR);

/** Guests arrive there, unless it is over. */
export const mayArrive = (event: Partial<Facts>, now: Date) =>
  !event.event_date || doorOpens(event) <= now.getTime();

/** Still to come, running, or over for less than an hour. */
export const isAhead = (event: Omit<Facts, 'status'>, now: Date) =>
  !!event.event_date && !isOver(event, new Date(now.getTime() - HOUR));

/** Why nobody answers or arrives there any more, by the backend's own rule; null while an event stands. */
export function whyClosed(event: Facts, now: Date): string | null {
  if (event.status === 'cancelled') return 'This Yolv was cancelled';
  if (event.status === 'deleted') return 'This Yolv is no longer here';
  return isOver(event, now) ? 'This Yolv is over' : null;
}
