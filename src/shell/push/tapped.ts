import type { SoundName } from '../../device/soundFx';

export type NoticeData = Record<string, unknown>;

/** Where a tapped notice leads. */
export type NoticeTarget = 'event' | 'chats' | 'notifications';

export function whereTo(data: NoticeData): [target: NoticeTarget, data: NoticeData] {
  if (data.event_id) return ['event', { event_id: data.event_id }];
  return [data.type === 'message' || data.dm_conversation_id ? 'chats' : 'notifications', data];
}

export function soundOf(type: string | null | undefined): SoundName {
  if (type === 'follow') return 'follow';
  return /like|reaction|vibe/i.test(type ?? '') ? 'reaction' : 'notification';
}

export const textOf = ({ title, body }: { title?: string | null; body?: string | null }) =>
  body || title || 'New notification';
