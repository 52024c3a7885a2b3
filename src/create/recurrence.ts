import { shortDate } from '../core/time/dates';
import { addDays, weekdayOf } from '../core/time/time';
import { computeNextOccurrence } from '../data/events/occurrences';
import type { PostForm } from './postForm';

export const SHORT_WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

type RecurrenceValues = Pick<
  PostForm,
  | 'isRecurring'
  | 'recurrence_type'
  | 'recurrence_interval'
  | 'recurrence_days'
  | 'recurrenceEndDate'
  | 'customDates'
>;

/** Returns a one-line summary of the recurrence. */
export function recurrenceSummary(form: RecurrenceValues) {
  const { recurrence_type, recurrence_interval: interval, recurrence_days: days, customDates } = form;
  const untilText = form.recurrenceEndDate
    ? ` until ${shortDate(form.recurrenceEndDate, { year: true })}`
    : '';
  const everyText = (unit: string) => (interval > 1 ? `Every ${interval} ${unit}s` : `Every ${unit}`);
  switch (recurrence_type) {
    case 'custom':
      return `${customDates.length} date${customDates.length === 1 ? '' : 's'} set`;
    case 'weekly':
      return `${everyText('week')}${days.length ? ` on ${days.map((day) => SHORT_WEEKDAYS[day]).join(', ')}` : ''}${untilText}`;
    case 'monthly':
      return everyText('month') + untilText;
    default:
      return 'Every year on this date';
  }
}

/** Returns the next date of a monthly event if it is on another weekday, e.g. a Tuesday after a Saturday. */
export function nextDateOnOtherWeekday({
  pickedDate: event_date,
  recurrenceEndDate: recurrence_end_date,
  ...form
}: RecurrenceValues & Pick<PostForm, 'pickedDate'>) {
  if (form.recurrence_type !== 'monthly' || !event_date) return null;
  const schedule = { ...form, event_date, recurrence_end_date };
  const next = computeNextOccurrence(schedule, addDays(event_date, 1));
  return next && weekdayOf(next) !== weekdayOf(event_date) ? shortDate(next, { weekday: true }) : null;
}

/** Returns the recurrence summary with its dates, for places that don't list them separately. */
export function recurrenceWithDates(form: RecurrenceValues & Pick<PostForm, 'pickedDate'>) {
  const otherDates = form.customDates.filter((day) => day !== form.pickedDate).map((day) => shortDate(day));
  if (form.recurrence_type === 'custom' && otherDates.length) return `Also on ${otherDates.join(', ')}`;
  const next = nextDateOnOtherWeekday(form);
  return recurrenceSummary(form) + (next ? `, next on ${next}` : '');
}

export function recurrenceColumns(form: RecurrenceValues & Pick<PostForm, 'pickedDate'>) {
  const { isRecurring, recurrence_type, recurrence_interval, recurrence_days: days, customDates } = form;
  const isCustom = recurrence_type === 'custom';
  return {
    is_recurring: isRecurring,
    recurrence_type: isRecurring ? recurrence_type : null,
    recurrence_interval: isRecurring ? recurrence_interval : 1,
    recurrence_days: isRecurring && recurrence_type === 'weekly' && days.length ? days : null,
    // No end date for custom dates: one left from another type would cut them off.
    recurrence_end_date: (isRecurring && !isCustom && form.recurrenceEndDate) || null,
    recurrence_dates: isRecurring && isCustom && customDates.length ? customDates : null,
    next_occurrence: (isRecurring && form.pickedDate) || null,
  };
}
