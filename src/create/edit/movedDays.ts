import { longDate } from '../../core/time/dates';
import { addDays, clock, clockText, DAY, eventEnd, eventStart, HOUR } from '../../core/time/time';
import type { Event } from '../../data/records';
import { dayCount } from '../days';
import type { PostForm } from '../form';

type When = Pick<
  PostForm,
  'pickedDate' | 'pickedHour' | 'pickedMinute' | 'timeSet' | 'endHour' | 'endMinute' | 'endTimeSet'
>;

/** An event of several days keeps its length when it moves, also when it had no date for a while. */
export function daysFrom(event: Event, first: string | null) {
  const { event_date, end_date, more_days, is_recurring } = event;
  const days = event_date ? dayCount(event_date, end_date) : 1 + (more_days ?? 0);
  return {
    event_date: first,
    end_date: first && days > 1 ? addDays(first, days - 1) : null,
    ...(is_recurring && { next_occurrence: first }),
  };
}

const NIGHT_UNTIL = '06:00';

/** Whether one night, of which the end names its own day, would last two: it begins after midnight now. */
function isOneMore(event: Event, form: When) {
  const { pickedHour, pickedMinute, timeSet } = form;
  const event_time = timeSet ? clock(pickedHour, pickedMinute) : null;
  const lasts = (one: Event) => Number(eventEnd(one)) - Number(eventStart(one));
  const moved = { ...event, ...daysFrom(event, form.pickedDate), event_time };
  // Some hours more are meant: of a relay through day and night, half an hour would be left.
  return lasts(event) < DAY && lasts(moved) >= DAY && lasts(moved) - lasts(event) > DAY / 2;
}

/** Several days that close after midnight, and no longer before it, end a day later; and the other way round. */
export function endOf(event: Event, form: When): Partial<Event> {
  const end_time = form.endTimeSet ? clock(form.endHour, form.endMinute) : null;
  const { end_date } = daysFrom(event, form.pickedDate);
  const [before, now] = [eventEnd(event), eventEnd({ ...event, end_time })];
  if (!end_date || !before || !now) return { end_time };
  const hours = (now.getTime() - before.getTime()) / HOUR;
  const isLater = hours <= -12 && clockText(now) <= NIGHT_UNTIL;
  const isEarlier = (hours >= 12 && clockText(before) <= NIGHT_UNTIL) || isOneMore(event, form);
  return isLater || isEarlier ? { end_time, end_date: addDays(end_date, isLater ? 1 : -1) } : { end_time };
}

/** The last day of several follows from the first one and the hour: whoever changes these sees where it lands. */
export function endingText(event: Event, form: When) {
  const { end_date, end_time } = { ...daysFrom(event, form.pickedDate), ...endOf(event, form) };
  return end_date ? `Ends ${[longDate(end_date), end_time].filter(Boolean).join(' at ')}.` : '';
}
