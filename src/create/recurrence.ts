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

/** When it comes again, in one line. */
export function recurrenceSummary(form: RecurrenceValues) {
  const { recurrence_type, recurrence_interval: interval, recurrence_days: days, customDates } = form;
  const until = form.recurrenceEndDate ? ` until ${shortDate(form.recurrenceEndDate, { year: true })}` : '';
  const every = (unit: string) => (interval > 1 ? `Every ${interval} ${unit}s` : `Every ${unit}`);
  switch (recurrence_type) {
    case 'custom':
      return `${customDates.length} date${customDates.length === 1 ? '' : 's'} set`;
    case 'weekly':
      return `${every('week')}${days.length ? ` on ${days.map((day) => SHORT_WEEKDAYS[day]).join(', ')}` : ''}${until}`;
    case 'monthly':
      return every('month') + until;
    default:
      return 'Every year on this date';
  }
}

/** A month after a Saturday comes another weekday: which one, so that nobody announces a party on a Tuesday unawares. */
export function weekdayChangeWarning({
  pickedDate: event_date,
  recurrenceEndDate: recurrence_end_date,
  ...form
}: RecurrenceValues & Pick<PostForm, 'pickedDate'>) {
  if (form.recurrence_type !== 'monthly' || !event_date) return null;
  const schedule = { ...form, event_date, recurrence_end_date };
  const next = computeNextOccurrence(schedule, addDays(event_date, 1));
  return next && weekdayOf(next) !== weekdayOf(event_date) ? shortDate(next, { weekday: true }) : null;
}

/** The same where the dates don't stand beside it. */
export function recurrenceWithDates(form: RecurrenceValues & Pick<PostForm, 'pickedDate'>) {
  const otherDates = form.customDates.filter((day) => day !== form.pickedDate).map((day) => shortDate(day));
  if (form.recurrence_type === 'custom' && otherDates.length) return `Also on ${otherDates.join(', ')}`;
  const next = weekdayChangeWarning(form);
  return recurrenceSummary(form) + (next ? `, next on ${next}` : '');
}

/** The columns that say when an event comes again. */
export function recurrenceColumns(form: RecurrenceValues & Pick<PostForm, 'pickedDate'>) {
  if (!form.isRecurring) return {};
  const { recurrence_type, recurrence_interval, recurrence_days, recurrenceEndDate, customDates } = form;
  return {
    is_recurring: true,
    recurrence_type,
    recurrence_interval,
    ...(recurrence_type === 'weekly' && recurrence_days.length && { recurrence_days }),
    // Chosen for another type it would cut off the dates that were picked one by one.
    ...(recurrence_type !== 'custom' && recurrenceEndDate && { recurrence_end_date: recurrenceEndDate }),
    ...(recurrence_type === 'custom' && customDates.length && { recurrence_dates: customDates }),
    ...(form.pickedDate && { next_occurrence: form.pickedDate }),
  };
}
