import type { Notice, Period } from '../../data/notifications/notificationManager';
import type { EventPart } from '../../shell/doors';
import { partOf } from '../../shell/push/tapped';
import { NOTIFICATION_TYPE_STYLES } from './noticeTypes';

export const SEGMENTS = ['Today', 'This Week', 'Older'] as const;
export type Segment = (typeof SEGMENTS)[number];

/** By the days of the device's calendar, not by hours. */
export function periodOf(segment: string, now: Date): Period {
  const midnight = (daysAgo: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo);
  if (segment === 'Today') return { since: midnight(0) };
  if (segment === 'This Week') return { since: midnight(6), before: midnight(0) };
  return { before: midnight(6) };
}

/** A time that can't be read belongs nowhere. */
export function isInSegment(time: string, segment: string, now: Date): boolean {
  const { since, before } = periodOf(segment, now);
  const at = new Date(time);
  return since ? at >= since && (!before || at < before) : !!before && at < before;
}

const textIn = (notice: Notice, ...names: string[]) => {
  const data = notice.data as Record<string, unknown> | null;
  return names
    .map((name) => data?.[name])
    .find((value): value is string => typeof value === 'string' && value !== '');
};

/** Messages are stored under the same title, whoever wrote them. */
export const titleOf = ({ type, title, actor }: Notice) =>
  type === 'message' && title === 'New Message' && actor?.username
    ? `New Message from ${actor.username}`
    : title;

const actorOf = (notice: Notice) => notice.actor_id ?? textIn(notice, 'viewer_id', 'actor_id');
export const pictureOf = (notice: Notice) =>
  notice.actor?.avatar_url ?? textIn(notice, 'viewer_avatar', 'actor_avatar');

export type Lead =
  | { to: 'event'; id: string; about?: EventPart }
  | { to: 'person' | 'conversation'; id: string }
  | { to: 'crew' }
  | { to: 'clubs' }
  | { to: 'bookings' }
  | null;

/** What a tap opens. A kind that isn't listed leads to its event, else to whoever caused it. */
export function leadOf(notice: Notice): Lead {
  const eventId = notice.event_id ?? textIn(notice, 'event_id');
  const actorId = actorOf(notice);
  const event: Lead = eventId ? { to: 'event', id: eventId, about: partOf(notice.type) } : null;
  const person: Lead = actorId && actorId !== notice.recipient_id ? { to: 'person', id: actorId } : null;
  if (!Object.hasOwn(NOTIFICATION_TYPE_STYLES, notice.type)) return event ?? person;
  if (textIn(notice, 'kind') === 'club_invite') return { to: 'clubs' };
  // The page on which two who share a lift would find each other is gone; who hides has none of their own either.
  const companion = textIn(notice, 'rides_with');
  if (companion) return { to: 'conversation', id: companion };
  const { leadsTo } = NOTIFICATION_TYPE_STYLES[notice.type];
  if (leadsTo === 'crew' || leadsTo === 'bookings') return { to: leadsTo };
  return leadsTo === 'event' ? event : leadsTo === 'person' ? person : null;
}
