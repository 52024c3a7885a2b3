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
 * What may be meant for one night alone, as when it rains or a guest plays: the next date would be announced at the wrong
 * door, or with somebody who isn't there.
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

/** Without days of its own, a schedule counts from its first night: when that one moves, all do. */
const isCountedFromStart = ({ first_date, recurrence_days, recurrence_type }: Event) =>
  !first_date && !recurrence_days?.length && recurrence_type !== 'custom';

/** Whether the next date, which has a page of its own, takes place on this day. */
export async function isNextOccurrenceOn({ next_event_id: id }: Event, day?: string | null) {
  if (!id || !day) return false;
  await readEvent(id);
  const next = eventStore.event(id);
  return next?.event_date === day && next.status === 'published';
}

/** Which dates of a repeating event a change is for; null when the organiser thinks again. */
export async function chooseAffectedDates(
  event: Event,
  changes: Partial<Event>,
): Promise<OccurrenceScope | null> {
  const concernsOthers =
    SINGLE_DATE_COLUMNS.some((plan) => plan in changes) ||
    (!!changes.event_date && isCountedFromStart(event));
  // A next date that is posted already is changed on its own page.
  const isAsked =
    concernsOthers && !event.next_event_id && event.status !== 'cancelled' && hasLaterOccurrences(event);
  if (!isAsked) return 'all';
  const keepsDays = !!changes.event_date && !isCountedFromStart(event);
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
        caption: keepsDays ? 'The next ones change too, but keep their days.' : 'The next ones change too.',
      },
    ],
  });
  return choice as OccurrenceScope | null;
}

/** When the start changes, the set times move by as much or stay. */
export type SetTimesChoice = 'move' | 'stay';

/** Whether there are set times that another start may move; those that are typed together with it stay so. */
export async function affectsSetTimes({ id, event_time, schedule }: Event, changes: Partial<Event>) {
  if (!event_time || !changes.event_time) return false;
  if (!('schedule' in changes) && schedule?.some(({ time }) => time)) return true;
  const bill = await withSoftTimeout(readPublicProgramme(id));
  // Where none can be read, there may be some.
  return (
    !bill ||
    bill.acts.some(({ set_start }) => set_start) ||
    bill.sessions.some(({ start_time }) => start_time)
  );
}

/** A party may begin later, or its doors alone: only its organiser knows. Null when they think again. */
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
 * Whether an event that is over shall take place on a later day. It may have been put off; but whoever does it again next
 * month would have everybody of last month going, unasked.
 */
export async function confirmReschedule(event: Event, changes: Partial<Event>): Promise<boolean> {
  const now = new Date();
  const movesOn = !!changes.event_date && isOver(event, now) && !isOver({ ...event, ...changes }, now);
  if (!movesOn || event.status === 'cancelled') return true;
  return showConfirm({
    title: 'Was it put off?',
    message:
      'Its guests keep their places on the new date, and what they rated and shared moves along. If it took place, post the next one as a new event.',
    action: 'Yes, move it',
  });
}
