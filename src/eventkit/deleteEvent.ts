import { backendClient } from '../core/backend/backendClient';
import { currentUserId } from '../core/backend/currentUser';
import { callWrite } from '../core/backend/requests';
import { tell, tellUnsure } from '../core/tell';
import { shortDate } from '../core/time/dates';
import { addDays, weekdayOf } from '../core/time/time';
import { soon } from '../core/withTimeout';
import { FeedManager } from '../data/events/feeds/feedManager';
import { computeNextOccurrence } from '../data/events/occurrences';
import { outdated } from '../data/kit/outdated';
import { computeVibeScore } from '../data/progress/computeVibeScore';
import type { Event } from '../data/records';
import { type ConfirmQuestion, chooseFrom, confirm } from '../ui/overlay/ask';
import { eventStore } from './eventStore';
import { readChanged } from './reads';

/** Of a repeating event one date can end or change, or all that are to come. */
export type WhichDates = 'this' | 'all';

/** Whether a repeating event has dates after this one. */
export function goesOn(event: Event) {
  const { event_date: day, recurrence_end_date: last, recurrence_type } = event;
  if (!event.is_recurring || !day) return false;
  const next = computeNextOccurrence(event, addDays(day, 1));
  if (next !== null && next > day) return true;
  // In its last week a party of Wednesdays and Fridays has its Friday to come.
  const weekdays = (recurrence_type === 'weekly' && event.recurrence_days) || [];
  return weekdays.some((weekday) => addDays(day, (weekday - weekdayOf(day) + 7) % 7 || 7) <= (last ?? ''));
}

/** Which dates end, after a question; null when none does. */
export async function askWhichDates(event: Event, question: ConfirmQuestion): Promise<WhichDates | null> {
  const { title, message } = question;
  // After the last one nothing follows, but one before it may be still to come.
  if (!event.next_event_id && !goesOn(event)) return (await confirm(question)) ? 'this' : null;
  const answer = await chooseFrom({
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
  return answer as WhichDates | null;
}

export const askToDelete = (event: Event) =>
  askWhichDates(event, {
    title: 'Delete Event',
    message: `Delete "${event.title}"? This cannot be undone.`,
    action: 'Delete',
    danger: true,
  });

/** Whether an event ended, as the backend has it now: the answer to a change may be lost when the change is not. Undefined when nobody can say. */
export async function isEnded(id: string, status: 'cancelled' | 'deleted') {
  const isRead = await soon(readChanged(id));
  return eventStore.event(id)?.status === status || (isRead ? false : undefined);
}

/** Tells every screen that one of the viewer's own ended, and has what it brought them counted anew. */
export async function followEnd(id: string, status: 'cancelled' | 'deleted') {
  FeedManager.invalidate(id);
  outdated('ownEvents');
  eventStore.learn([{ id, status } as Event]);
  const userId = await currentUserId();
  if (userId) await computeVibeScore(userId);
}

/** Deletes one of the viewer's own; false when that isn't known, which is told. Who counted on it hears of it. */
export async function deleteEvent(id: string, dates: WhichDates): Promise<boolean> {
  const isDeleted = await callWrite(
    `deleteEvent:${id}`,
    [() => backendClient.rpc('delete_event', { p_event_id: id, p_only_this_date: dates === 'this' })],
    { baseMs: 400, isAwaited: true },
  );
  const hasGone = isDeleted || (await isEnded(id, 'deleted'));
  if (hasGone === false) tell('Could not delete event.', 'error');
  else if (!hasGone) tellUnsure('It may not be deleted yet');
  if (!hasGone) return false;
  void followEnd(id, 'deleted');
  return true;
}
