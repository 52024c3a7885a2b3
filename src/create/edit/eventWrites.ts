import { backendClient } from '../../core/backend/backendClient';
import { callStore } from '../../core/backend/requests';
import type { Json } from '../../core/backend/schema';
import { isEqual } from '../../core/isEqual';
import { withSoftTimeout } from '../../core/withTimeout';
import type { Event } from '../../data/records';
import type { OccurrenceScope } from '../../eventkit/deleteEvent';
import { readChangedEvent } from '../../eventkit/eventReads';
import { eventStore } from '../../eventkit/eventStore';
import { toEditForm } from './editForm';
import { toTierForm } from './tierForm';

/** Returns a comparable form of the event, independent of the key order in stored tiers. */
const comparableEvent = (event: Event) => ({
  ...toEditForm(event),
  tiers: event.rsvp_tiers?.map((tier) => ({ ...toTierForm(tier), isClosed: !!tier.sold_out })),
});

/**
 * Checks whether a change was stored although its response was lost. Returns undefined if the event can't be
 * read.
 */
async function isSaved(id: string, columns: Partial<Event>) {
  if (!(await withSoftTimeout(readChangedEvent(id)))) return undefined;
  const now = eventStore.event(id);
  if (!now || (columns.cover_url && columns.cover_url !== now.cover_url)) return false;
  return isEqual(comparableEvent({ ...now, ...columns }), comparableEvent(now));
}

/** Stores all changes in one transaction. */
export async function saveEvent(
  id: string,
  columns: Partial<Event>,
  dates: OccurrenceScope,
  moveSetTimes: boolean,
) {
  const { isStored, reason } = await callStore(`EditEventModal.save:${id}`, () =>
    backendClient.rpc('update_event', {
      p_event_id: id,
      p_payload: columns as Json,
      p_only_this_date: dates === 'this',
      p_move_set_times: moveSetTimes,
    }),
  );
  return { isStored: isStored || (await isSaved(id, columns)), reason };
}

/**
 * Cancels the event and notifies its guests. Returns "notNotified" if only the notification failed, null if
 * the event isn't cancelled.
 */
export async function cancelEvent(id: string, userId: string, dates: OccurrenceScope) {
  const { isStored, data: notified } = await callStore(`EditEventModal.cancel:${id}`, () =>
    backendClient.rpc('cancel_event', {
      p_event_id: id,
      p_caller_id: userId,
      p_only_this_date: dates === 'this',
    }),
  );
  if (!isStored) return null;
  return notified! < 0 ? 'notNotified' : 'notified';
}
