import { backendClient } from '../core/backend/backendClient';
import { currentUserId } from '../core/backend/currentUser';
import { callWrite } from '../core/backend/requests';
import { FeedManager } from '../data/events/feedManager';
import { outdated } from '../data/kit/outdated';
import { computeVibeScore } from '../data/progress/computeVibeScore';
import type { Event } from '../data/records';
import { confirm } from '../ui/overlay/ask';
import { eventStore } from './eventStore';
import { readEvent } from './reads';

export const askToDelete = ({ title }: Event) =>
  confirm({
    title: 'Delete Event',
    message: `Delete "${title}"? This cannot be undone.`,
    action: 'Delete',
    danger: true,
  });

/** Whether an event ended, as the backend has it now: the answer to a change may be lost when the change is not. */
export async function isEnded(id: string, status: 'cancelled' | 'deleted') {
  await readEvent(id);
  return eventStore.event(id)?.status === status;
}

/** Tells every screen that one of the viewer's own ended, and has what it brought them counted anew. */
export async function followEnd(id: string, status: 'cancelled' | 'deleted') {
  FeedManager.invalidate(id);
  outdated('ownEvents');
  eventStore.learn([{ id, status } as Event]);
  const userId = await currentUserId();
  if (userId) await computeVibeScore(userId);
}

/** Deletes one of the viewer's own; false when it still stands. Who counted on it hears of it. */
export async function deleteEvent(id: string): Promise<boolean> {
  const isDeleted = await callWrite(
    `deleteEvent:${id}`,
    [() => backendClient.rpc('delete_event', { p_event_id: id })],
    { baseMs: 400 },
  );
  if (!isDeleted && !(await isEnded(id, 'deleted'))) return false;
  void followEnd(id, 'deleted');
  return true;
}
