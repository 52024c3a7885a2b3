import { eventHead } from '../events/eventHead';
import { NotificationService } from './notificationService';

const AUTHOR_NOTICES = {
  vibe: { title: 'New Voru on your Yolv 🔥', did: 'Someone Vibed' },
  rsvp: { title: 'New RSVP on your Yolv', did: 'Someone locked in to' },
  checkin: { title: 'Someone Touched Down 📍', did: 'A Voru just Touched Down at' },
};

/** Tells somebody what the signed-in person did; a lost notice is no failure. */
export const _notify = (
  recipientId: string,
  actorId: string,
  type: string,
  title: string,
  body = '',
  data: Record<string, unknown> & { event_id?: string } = {},
): Promise<void> =>
  NotificationService.send(recipientId, { type, title, body, actorId, eventId: data.event_id, data });

/** Tells an event's author what somebody else did there; nobody waits for it. */
export async function _notifyEventAuthor(
  eventId: string,
  actorId: string,
  kind: keyof typeof AUTHOR_NOTICES,
): Promise<void> {
  const event = await eventHead(eventId);
  if (!event || event.author_id === actorId) return;
  const { title, did } = AUTHOR_NOTICES[kind];
  await _notify(event.author_id, actorId, kind, title, `${did} "${event.title}"`, { event_id: eventId });
}
