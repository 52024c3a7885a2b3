import { type ToastType, URGENT_TOAST_MS } from '../../core/toast';
import type { Notification } from '../../data/records';
import type { SoundName } from '../../device/soundFx';
import { isLinkId } from '../links/parseLink';
import type { EventPart } from '../screens';

export type NotificationData = Record<string, unknown>;

/** What of its event a notice is about, where the page begins with that. */
export const eventPartOf = (type: unknown): EventPart | undefined =>
  String(type).startsWith('lift_') ? 'lifts' : undefined;

/** Where a tapped notice leads. */
export type NotificationTarget = 'event' | 'chats' | 'crew' | 'notifications';

export function notificationTargetOf(
  data: NotificationData,
): [target: NotificationTarget, data: NotificationData] {
  // The page on which two who share a lift would find each other is gone: they write to each other.
  if (data.rides_with) return ['chats', { sender_id: data.rides_with }];
  if (data.event_id) return ['event', { event_id: data.event_id, type: data.type }];
  if (data.type === 'crew_invite') return ['crew', data];
  return [data.type === 'message' || data.dm_conversation_id ? 'chats' : 'notifications', data];
}

/** With whom the conversation is that the notice tells of. Whoever was signed out meanwhile has none to open. */
export function conversationPartnerOf(
  { sender_id, dm_conversation_id }: NotificationData,
  userId: string | undefined,
) {
  if (!userId) return undefined;
  const people = [sender_id, ...String(dm_conversation_id ?? '').split('_')];
  return people.find((id): id is string => isLinkId(id) && id !== userId);
}

export function notificationSoundOf(type: string | null | undefined): SoundName {
  if (type === 'follow') return 'follow';
  return /like|reaction|vibe/i.test(type ?? '') ? 'reaction' : 'notification';
}

/** Their titles say who did what; the text below has only the particulars. */
const TITLE_ONLY_TYPES = [
  ...['missed_digest', 'booking', 'gig_taken', 'gift'],
  ...['profile_view', 'follow', 'rating', 'level_up'],
];

/** Neither says enough alone: whoever goes to two parties tonight has to know which of them begins later. */
const TITLE_AND_BODY_TYPES = [
  ...['event_update', 'set_changed', 'act_off', 'lineup_change', 'session_starting'],
  ...['now_playing', 'sport_fixture', 'sport_result'],
];

/** What a toast says of a notice. What somebody writes is for the conversation alone. */
export function textOf({ type, title, body }: Partial<Record<'type' | 'title' | 'body', string | null>>) {
  if (type === 'message') return '💬 New message in Rezuva Vo';
  if (TITLE_AND_BODY_TYPES.includes(type ?? '') && title && body) return `${title}: ${body}`;
  return (TITLE_ONLY_TYPES.includes(type ?? '') && title) || body || title || 'New notification';
}

/** Nobody gets into a car, or waits for one, without having read these. They wait for the way out, and never take its place. */
const CARPOOL_CHANGE_TYPES = ['lift_off', 'lift_doubt', 'lift_beside'];
const CARPOOL_TOAST_MS = 15_000;
/** Whoever misses these goes to the wrong place. */
const IMPORTANT_TYPES = [
  ...['event_changed', 'event_cancelled', 'event_update'],
  ...['team_gap', 'role_over', 'set_changed', 'act_off'],
];
const IMPORTANT_TOAST_MS = 6000;

/** How a toast tells a notice: what has to be read doesn't step aside for somebody who is just scrolling. */
export function toastOptionsOf({ type, data }: Partial<Notification>): [type: ToastType, ms?: number] {
  if ((data as NotificationData | null)?.is_urgent === true) return ['warning', URGENT_TOAST_MS];
  if (CARPOOL_CHANGE_TYPES.includes(type ?? '')) return ['warning', CARPOOL_TOAST_MS];
  return IMPORTANT_TYPES.includes(type ?? '') ? ['warning', IMPORTANT_TOAST_MS] : ['info'];
}
