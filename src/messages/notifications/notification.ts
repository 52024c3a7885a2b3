import type { NotificationPeriod, NotificationWithActor } from '../../data/notifications/notificationManager';
import { targetSectionOf } from '../../shell/push/notificationContent';
import type { TargetSection } from '../../shell/screens';
import { NOTIFICATION_TYPE_STYLES } from './notificationStyles';

export const NOTIFICATION_SEGMENTS = ['Today', 'This Week', 'Older'] as const;
export type NotificationSegment = (typeof NOTIFICATION_SEGMENTS)[number];

/** Returns the limits of a segment, in calendar days of the device. */
export function periodOfSegment(segment: string, now: Date): NotificationPeriod {
  const midnight = (daysAgo: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo);
  if (segment === 'Today') return { since: midnight(0) };
  if (segment === 'This Week') return { since: midnight(6), before: midnight(0) };
  return { before: midnight(6) };
}

/** Returns whether a time is in the segment; false for invalid times. */
export function isInSegment(time: string, segment: string, now: Date): boolean {
  const { since, before } = periodOfSegment(segment, now);
  const at = new Date(time);
  return since ? at >= since && (!before || at < before) : !!before && at < before;
}

const dataTextOf = (notice: NotificationWithActor, ...names: string[]) => {
  const data = notice.data as Record<string, unknown> | null;
  return names
    .map((name) => data?.[name])
    .find((value): value is string => typeof value === 'string' && value !== '');
};

/** Returns the title with the sender's name: all message notifications are stored as "New Message". */
export const notificationTitleOf = ({ type, title, actor }: NotificationWithActor) =>
  type === 'message' && title === 'New Message' && actor?.username
    ? `New Message from ${actor.username}`
    : title;

const actorIdOf = (notice: NotificationWithActor) =>
  notice.actor_id ?? dataTextOf(notice, 'viewer_id', 'actor_id');
export const actorPictureOf = (notice: NotificationWithActor) =>
  notice.actor?.avatar_url ?? dataTextOf(notice, 'viewer_avatar', 'actor_avatar');

export type NotificationTarget =
  | { to: 'event'; id: string; targetSection?: TargetSection }
  | { to: 'person' | 'conversation'; id: string }
  | { to: 'crew' }
  | { to: 'clubs' }
  | { to: 'bookings' }
  | { to: 'console' }
  | null;

/** Returns the screen that a tap opens. Unknown types open their event, else the person who caused them. */
export function notificationTargetOf(notice: NotificationWithActor): NotificationTarget {
  const eventId = notice.event_id ?? dataTextOf(notice, 'event_id');
  const actorId = actorIdOf(notice);
  const event: NotificationTarget = eventId
    ? { to: 'event', id: eventId, targetSection: targetSectionOf(notice.type) }
    : null;
  const person: NotificationTarget =
    actorId && actorId !== notice.recipient_id ? { to: 'person', id: actorId } : null;
  if (!Object.hasOwn(NOTIFICATION_TYPE_STYLES, notice.type)) return event ?? person;
  if (dataTextOf(notice, 'kind') === 'club_invite') return { to: 'clubs' };
  // Carpool notifications open the chat, because a partner in ghost mode has no visible profile.
  const companion = dataTextOf(notice, 'rides_with');
  if (companion) return { to: 'conversation', id: companion };
  const { opens } = NOTIFICATION_TYPE_STYLES[notice.type];
  if (opens === 'crew' || opens === 'bookings' || opens === 'console') return { to: opens };
  return opens === 'event' ? event : opens === 'person' ? person : null;
}
