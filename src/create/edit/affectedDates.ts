import { shortDate } from '../../core/time/dates';
import { withSoftTimeout } from '../../core/withTimeout';
import { isOver } from '../../data/events/eventHours';
import { readPublicProgramme } from '../../data/events/publicProgramme';
import type { Event } from '../../data/records';
import { hasLaterOccurrences, type OccurrenceScope } from '../../eventkit/deleteEvent';
import { readEvent } from '../../eventkit/eventReads';
import { eventStore } from '../../eventkit/eventStore';
import { showConfirm, showMenu } from '../../ui/overlay/prompts';

/**
 * Columns that an organizer may want to change for a single date, e.g. the venue because of rain.
 * `chooseAffectedDates` asks about them.
 */
const SINGLE_DATE_COLUMNS = [
  'address',
  'city',
  'event_time',
  'end_time',
  'title',
  'description',
  'cover_url',
  'price',
  'rsvp_tiers',
  'schedule',
  'age_restriction',
  'age_max',
  'capacity',
  'ticket_url',
] as const;

/**
 * Returns whether the series has no fixed days. Its dates are then counted from the first one, so moving that
 * one moves all.
 */
const isCountedFromStart = ({ first_date, recurrence_days, recurrence_type }: Event) =>
  !first_date && !recurrence_days?.length && recurrence_type !== 'custom';

/** Returns whether the next date, which has its own page, is on this day. */
export async function isNextOccurrenceOn({ next_event_id: id }: Event, day?: string | null) {
  if (!id || !day) return false;
  await readEvent(id);
  const next = eventStore.event(id);
  return next?.event_date === day && next.status === 'published';
}

/** Lets the organizer choose which dates of a repeating event to change. Returns null if cancelled. */
export async function chooseAffectedDates(
  event: Event,
  changes: Partial<Event>,
): Promise<OccurrenceScope | null> {
  const affectsOtherDates =
    SINGLE_DATE_COLUMNS.some((column) => column in changes) ||
    (!!changes.event_date && isCountedFromStart(event));
  // If the next date is already posted, it is edited on its own page.
  const needsChoice =
    affectsOtherDates && !event.next_event_id && event.status !== 'cancelled' && hasLaterOccurrences(event);
  if (!needsChoice) return 'all';
  const keepsWeekdays = !!changes.event_date && !isCountedFromStart(event);
  const choice = await showMenu({
    title: 'Save Changes',
    message: 'Is this change for one date, or from now on?',
    items: [
      {
        key: 'this',
        icon: 'calendar',
        label: 'Only this date',
        caption: `${shortDate(event.event_date, { weekday: true })}. The others stay as they were.`,
      },
      {
        key: 'all',
        icon: 'repeat',
        label: 'All dates',
        caption: keepsWeekdays
          ? 'The next ones change too, but keep their days.'
          : 'The next ones change too.',
      },
    ],
  });
  return choice as OccurrenceScope | null;
}

/** Whether set times move with a changed start or stay. */
export type SetTimesChoice = 'move' | 'stay';

/** Returns whether there are set times that a new start may move. Set times edited in the same form stay. */
export async function affectsSetTimes({ id, event_time, schedule }: Event, changes: Partial<Event>) {
  if (!event_time || !changes.event_time) return false;
  if (!('schedule' in changes) && schedule?.some(({ time }) => time)) return true;
  const bill = await withSoftTimeout(readPublicProgramme(id));
  // If the programme can't be read, assume that it has set times.
  return (
    !bill ||
    bill.acts.some(({ set_start }) => set_start) ||
    bill.sessions.some(({ start_time }) => start_time)
  );
}

/**
 * Asks the organizer whether set times move with the start, since the whole party or only the doors may be
 * later. Returns null if cancelled.
 */
export const chooseSetTimesChange = ({ event_time }: Partial<Event>) =>
  showMenu({
    title: 'Save Changes',
    message: `The start moves to ${event_time}. Do the set times move too?`,
    items: [
      {
        key: 'move',
        icon: 'clock',
        label: 'Move set times too',
        caption: 'All of them, by as much as the start.',
      },
      { key: 'stay', icon: 'lock', label: 'Keep set times', caption: 'Only the start changes.' },
    ],
  }) as Promise<SetTimesChoice | null>;

/**
 * Asks the organizer before a past event moves to a later date. That is right for a postponed event, but a
 * repetition would list last month's guests as going.
 */
export async function confirmReschedule(event: Event, changes: Partial<Event>): Promise<boolean> {
  const now = new Date();
  const isPostponed = !!changes.event_date && isOver(event, now) && !isOver({ ...event, ...changes }, now);
  if (!isPostponed || event.status === 'cancelled') return true;
  return showConfirm({
    title: 'Was it put off?',
    message:
      'Its guests keep their places on the new date, and what they rated and shared moves along. If it took place, post the next one as a new event.',
    action: 'Yes, move it',
  });
}
