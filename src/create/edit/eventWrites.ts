import { backendClient } from '../../core/backend/backendClient';
import { callStore } from '../../core/backend/requests';
import type { Json } from '../../core/backend/schema';
import { isSame } from '../../core/isSame';
import { soon } from '../../core/withTimeout';
import { storeOrReason } from '../../data/kit/refusal';
import type { Event } from '../../data/records';
import type { WhichDates } from '../../eventkit/deleteEvent';
import { eventStore } from '../../eventkit/eventStore';
import { readChanged } from '../../eventkit/reads';
import { formOf } from './editForm';
import { openTier } from './tiers';

const PATIENCE = { baseMs: 400, isAwaited: true };

/** An event as its form shows it, however the backend orders what a tier says. */
const shown = (event: Event) => ({
  ...formOf(event),
  tiers: event.rsvp_tiers?.map((tier) => ({ ...openTier(tier), isClosed: !!tier.sold_out })),
});

/** Whether the event stands as the change has it: its answer may be lost when the change is not. Undefined when nobody can say. */
async function isSaved(id: string, columns: Partial<Event>) {
  if (!(await soon(readChanged(id)))) return undefined;
  const now = eventStore.event(id);
  if (!now || (columns.cover_url && columns.cover_url !== now.cover_url)) return false;
  return isSame(shown({ ...now, ...columns }), shown(now));
}

/** Stores the whole change, or nothing of it. */
export async function saveEvent(
  id: string,
  columns: Partial<Event>,
  dates: WhichDates,
  moveSetTimes: boolean,
) {
  const { isStored, reason } = await storeOrReason(
    `EditEventModal.save:${id}`,
    () =>
      backendClient.rpc('update_event', {
        p_event_id: id,
        p_payload: columns as Json,
        p_only_this_date: dates === 'this',
        p_move_set_times: moveSetTimes,
      }),
    PATIENCE,
  );
  return { isStored: isStored || (await isSaved(id, columns)), reason };
}

/** Calls a night off and tells its guests; "untold" when that alone failed, null when it still stands. */
export async function cancelEvent(id: string, userId: string, dates: WhichDates) {
  const told = await callStore(
    `EditEventModal.cancel:${id}`,
    [
      () =>
        backendClient.rpc('cancel_event', {
          p_event_id: id,
          p_caller_id: userId,
          p_only_this_date: dates === 'this',
        }),
    ],
    PATIENCE,
  );
  if (told === null) return null;
  return told < 0 ? 'untold' : 'told';
}
