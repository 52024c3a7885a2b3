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

/** For recurring events: only this date, or all future ones. */
export type OccurrenceScope = 'this' | 'all';

/** Returns whether a recurring event has further dates. */
export function hasLaterOccurrences(event: Event) {
  const { event_date: day, recurrence_end_date: last, recurrence_type } = event;
  if (!event.is_recurring || !day) return false;
  const next = computeNextOccurrence(event, addDays(day, 1));
  if (next !== null && next > day) return true;
  // In the last week, a party on Wednesdays and Fridays may still have its Friday date.
  const weekdays = (recurrence_type === 'weekly' && event.recurrence_days) || [];
  return weekdays.some((weekday) => addDays(day, (weekday - weekdayOf(day) + 7) % 7 || 7) <= (last ?? ''));
}

/** Asks which dates to cancel or delete. Returns null if the user declines. */
export async function promptForOccurrences(
  event: Event,
  question: ConfirmOptions,
): Promise<OccurrenceScope | null> {
  const { title, message } = question;
  // The series has no later dates, so there is nothing to choose.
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

/**
 * Checks whether the backend has stored this status, in case the response was lost. Returns undefined if the
 * request fails.
 */
export async function hasEventStatus(id: string, status: 'cancelled' | 'deleted') {
  const isRefetched = await withSoftTimeout(readChangedEvent(id));
  return eventStore.event(id)?.status === status || (isRefetched ? false : undefined);
}

/**
 * Updates all screens after one of the user's events was cancelled or deleted, and recalculates the user's
 * vibe score.
 */
export async function afterEventEnded(id: string, status: 'cancelled' | 'deleted') {
  FeedManager.invalidate(id);
  invalidate('ownEvents');
  eventStore.learn([{ id, status } as Event]);
  const userId = await currentUserId();
  if (userId) await computeVibeScore(userId);
}

/**
 * Deletes one of the user's events and notifies its attendees. If the deletion can't be confirmed, returns
 * false and shows a toast.
 */
export async function deleteEvent(id: string, dates: OccurrenceScope): Promise<boolean> {
  const isDeleted = await callWrite(`deleteEvent:${id}`, () =>
    backendClient.rpc('delete_event', { p_event_id: id, p_only_this_date: dates === 'this' }),
  );
  const isGone = isDeleted || (await hasEventStatus(id, 'deleted'));
  if (isGone === false) showToast('Could not delete event.', 'error');
  else if (!isGone) showUnconfirmedToast('It may not be deleted yet');
  if (!isGone) return false;
  void afterEventEnded(id, 'deleted');
  return true;
}
