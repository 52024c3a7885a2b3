import { type ToastType, URGENT_TOAST_MS } from '../../core/toast';
import { notificationTypeOf } from '../../data/notifications/notificationTypes';
import type { Notification } from '../../data/records';
import type { SoundName } from '../../device/soundFx';
import { isLinkId } from '../links/parseLink';
import type { TargetSection } from '../screens';

export type NotificationData = Record<string, unknown>;

/** Returns the section of the event page that a notification refers to. */
export const targetSectionOf = (type: unknown): TargetSection | undefined =>
  String(type).startsWith('lift_') ? 'lifts' : undefined;

/** The screen that a tapped notification opens. */
export type PushTarget = 'event' | 'chats' | 'crew' | 'console' | 'notifications';

export function pushTargetOf(data: NotificationData): [target: PushTarget, data: NotificationData] {
  // The event page with the carpool is gone, so open a chat with the other person.
  if (data.rides_with) return ['chats', { sender_id: data.rides_with }];
  if (data.event_id) return ['event', { event_id: data.event_id, type: data.type }];
  if (data.type === 'crew_invite') return ['crew', data];
  if (data.type === 'moderation_case') return ['console', data];
  return [data.type === 'message' || data.dm_conversation_id ? 'chats' : 'notifications', data];
}

/**
 * Returns the partner of the conversation that a notification refers to; undefined if no user is signed in.
 */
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

/** Returns the toast text of a notification. The content of messages appears only in the conversation. */
export function toastTextOf({
  type,
  title,
  body,
}: Partial<Record<'type' | 'title' | 'body', string | null>>) {
  if (type === 'message') return '💬 New message in Rezuva Vo';
  const { text } = notificationTypeOf(type);
  if (text === 'title and body' && title && body) return `${title}: ${body}`;
  return (text === 'title' && title) || body || title || 'New notification';
}

const CARPOOL_TOAST_MS = 15_000;
const IMPORTANT_TOAST_MS = 6000;

/**
 * Returns the type and duration of the toast. Important ones are warnings, which touches elsewhere on the
 * screen don't dismiss.
 */
export function toastOptionsOf({ type, data }: Partial<Notification>): [type: ToastType, ms?: number] {
  if ((data as NotificationData | null)?.is_urgent === true) return ['warning', URGENT_TOAST_MS];
  const { toast } = notificationTypeOf(type);
  // They wait for evacuation notices and never replace them.
  if (toast === 'lift') return ['warning', CARPOOL_TOAST_MS];
  return toast === 'important' ? ['warning', IMPORTANT_TOAST_MS] : ['info'];
}
