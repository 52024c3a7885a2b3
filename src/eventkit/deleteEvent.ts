import { backendClient } from '../core/backend/backendClient';
import { currentUserId } from '../core/backend/currentUser';
import { callWrite } from '../core/backend/requests';
import { shortDate } from '../core/time/dates';
import { addDays, weekdayOf } from '../core/time/time';
import { showToast, showUnconfirmedToast } from '../core/toast';
import { withSoftTimeout } from '../core/withTimeout';
import { FeedManager } from '../data/events/feeds/feedManager';
import { computeNextOccurrence } from '../data/events/occurrences';
import { invalidate } from '../data/kit/invalidate';
import { computeVibeScore } from '../data/progress/computeVibeScore';
import type { Event } from '../data/records';
import { type ConfirmOptions, showConfirm, showMenu } from '../ui/overlay/prompts';
import { readChangedEvent } from './eventReads';
import { eventStore } from './eventStore';

/** Of a repeating event one date can end or change, or all that are to come. */
export type OccurrenceScope = 'this' | 'all';

/** Whether a repeating event has dates after this one. */
export function hasLaterOccurrences(event: Event) {
  const { event_date: day, recurrence_end_date: last, recurrence_type } = event;
  if (!event.is_recurring || !day) return false;
  const next = computeNextOccurrence(event, addDays(day, 1));
  if (next !== null && next > day) return true;
  // In its last week a party of Wednesdays and Fridays has its Friday to come.
  const weekdays = (recurrence_type === 'weekly' && event.recurrence_days) || [];
  return weekdays.some((weekday) => addDays(day, (weekday - weekdayOf(day) + 7) % 7 || 7) <= (last ?? ''));
}

/** Which dates end, after a question; null when none does. */
export async function promptForOccurrences(
  event: Event,
  question: ConfirmOptions,
): Promise<OccurrenceScope | null> {
  const { title, message } = question;
  // After the last one nothing follows, but one before it may be still to come.
  if (!event.next_event_id && !hasLaterOccurrences(event))
    return (await showConfirm(question)) ? 'this' : null;
  const selected = await showMenu({
    title,
    message,
    items: [
      {
        key: 'this',
        icon: 'calendar',
        label: 'Only this date',
        caption: `${shortDate(event.event_date, { weekday: true })}. The others take place.`,
      },
      {
        key: 'all',
        icon: 'x-circle',
        label: 'All dates',
        caption: event.next_event_id ? 'Every one to come too. Nothing follows.' : 'Nothing follows.',
        danger: true,
      },
    ],
  });
  return selected as OccurrenceScope | null;
}

export const promptToDeleteEvent = (event: Event) =>
  promptForOccurrences(event, {
    title: 'Delete Event',
    message: `Delete "${event.title}"? This cannot be undone.`,
    action: 'Delete',
    danger: true,
  });

/** Whether an event ended, as the backend has it now: the answer to a change may be lost when the change is not. Undefined when nobody can say. */
export async function hasEventStatus(id: string, status: 'cancelled' | 'deleted') {
  const isRead = await withSoftTimeout(readChangedEvent(id));
  return eventStore.event(id)?.status === status || (isRead ? false : undefined);
}

/** Tells every screen that one of the viewer's own ended, and has what it brought them counted anew. */
export async function afterEventEnded(id: string, status: 'cancelled' | 'deleted') {
  FeedManager.invalidate(id);
  invalidate('ownEvents');
  eventStore.learn([{ id, status } as Event]);
  const userId = await currentUserId();
  if (userId) await computeVibeScore(userId);
}

/** Deletes one of the viewer's own; false when that isn't known, which is told. Who counted on it hears of it. */
export async function deleteEvent(id: string, dates: OccurrenceScope): Promise<boolean> {
  const isDeleted = await callWrite(
    `deleteEvent:${id}`,
    [() => backendClient.rpc('delete_event', { p_event_id: id, p_only_this_date: dates === 'this' })],
    { baseMs: 400, hasDeadline: true },
  );
  const hasGone = isDeleted || (await hasEventStatus(id, 'deleted'));
  if (hasGone === false) showToast('Could not delete event.', 'error');
  else if (!hasGone) showUnconfirmedToast('It may not be deleted yet');
  if (!hasGone) return false;
  void afterEventEnded(id, 'deleted');
  return true;
}
