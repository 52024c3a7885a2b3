import { longDate } from '../../core/time/dates';
import {
  addDays,
  DAY_MS,
  eventEnd,
  eventStart,
  formatClock,
  formatTimeOfDay,
  HOUR_MS,
} from '../../core/time/time';
import type { Event } from '../../data/records';
import { countDays } from '../eventTimes';
import type { PostForm } from '../postForm';

type DateTimeValues = Pick<
  PostForm,
  'pickedDate' | 'pickedHour' | 'pickedMinute' | 'timeSet' | 'endHour' | 'endMinute' | 'endTimeSet'
>;

/**
 * Returns the date columns for a new first date. An event of several days keeps its length, even if its date
 * was cleared in between.
 */
export function shiftEventDates(event: Event, first: string | null) {
  const { event_date, end_date, more_days, is_recurring } = event;
  const days = event_date ? countDays(event_date, end_date) : 1 + (more_days ?? 0);
  return {
    event_date: first,
    end_date: first && days > 1 ? addDays(first, days - 1) : null,
    ...(is_recurring && { next_occurrence: first }),
  };
}

const NIGHT_END_TIME = '06:00';

/**
 * Returns whether a night with its own end date would become a day longer because it now starts after
 * midnight.
 */
function wouldGainDay(event: Event, form: DateTimeValues) {
  const { pickedHour, pickedMinute, timeSet } = form;
  const event_time = timeSet ? formatClock(pickedHour, pickedMinute) : null;
  const durationOf = (eventVersion: Event) =>
    Number(eventEnd(eventVersion)) - Number(eventStart(eventVersion));
  const movedEvent = { ...event, ...shiftEventDates(event, form.pickedDate), event_time };
  // Ignore small shifts: a relay of almost 24 hours that starts a bit earlier would otherwise lose a whole
  // day.
  return (
    durationOf(event) < DAY_MS &&
    durationOf(movedEvent) >= DAY_MS &&
    durationOf(movedEvent) - durationOf(event) > DAY_MS / 2
  );
}

/**
 * Returns the columns of the event's end. The end date moves by one day if the closing time moves past
 * midnight, or back before it.
 */
export function endColumns(event: Event, form: DateTimeValues): Partial<Event> {
  const end_time = form.endTimeSet ? formatClock(form.endHour, form.endMinute) : null;
  const { end_date } = shiftEventDates(event, form.pickedDate);
  const [before, now] = [eventEnd(event), eventEnd({ ...event, end_time })];
  if (!end_date || !before || !now) return { end_time };
  const hours = (now.getTime() - before.getTime()) / HOUR_MS;
  const endsDayLater = hours <= -12 && formatTimeOfDay(now) <= NIGHT_END_TIME;
  const endsDayEarlier =
    (hours >= 12 && formatTimeOfDay(before) <= NIGHT_END_TIME) || wouldGainDay(event, form);
  return endsDayLater || endsDayEarlier
    ? { end_time, end_date: addDays(end_date, endsDayLater ? 1 : -1) }
    : { end_time };
}

/** Returns the end date as text. It follows from the start date and the end time. */
export function eventEndText(event: Event, form: DateTimeValues) {
  const { end_date, end_time } = { ...shiftEventDates(event, form.pickedDate), ...endColumns(event, form) };
  return end_date ? `Ends ${[longDate(end_date), end_time].filter(Boolean).join(' at ')}.` : '';
}
