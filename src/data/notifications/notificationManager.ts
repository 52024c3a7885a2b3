import { backendClient } from '../../core/backend/backendClient';
import { callRead, writeWithRetry } from '../../core/backend/requests';
import type { Notification, Profile } from '../records';
import { NotificationService } from './notificationService';

/** A notice with the face of whoever caused it. */
export type NotificationWithActor = Notification & { actor: Pick<Profile, 'username' | 'avatar_url'> | null };

/** From the first moment on, and before the second. */
export interface NotificationPeriod {
  since?: Date;
  before?: Date;
}

export const NotificationManager = {
  /** Newest first, of all times or of a period; undefined when they could not be read. */
  async fetch(
    recipientId: string | null | undefined,
    limit = 100,
    { since, before, from = 0 }: NotificationPeriod & { from?: number } = {},
  ): Promise<NotificationWithActor[] | undefined> {
    if (!recipientId) return [];
    return callRead('NotificationManager.fetch', () => {
      let notices = backendClient
        .from('notifications')
        .select('*, actor:profiles!notifications_actor_id_fkey(username, avatar_url)')
        .eq('recipient_id', recipientId);
      if (since) notices = notices.gte('created_at', since.toISOString());
      if (before) notices = notices.lt('created_at', before.toISOString());
      return notices
        .order('created_at', { ascending: false })
        .order('id')
        .range(from, from + limit - 1);
    });
  },

  markRead: (id: string) =>
    writeWithRetry('NotificationManager.markRead', () =>
      backendClient.from('notifications').update({ read: true }).eq('id', id).select('id'),
    ),

  /** What came in a period, and nothing else. */
  markPeriodRead: (recipientId: string, { since, before }: NotificationPeriod) =>
    writeWithRetry('NotificationManager.markPeriodRead', () => {
      let notices = backendClient
        .from('notifications')
        .update({ read: true })
        .match({ recipient_id: recipientId, read: false });
      if (since) notices = notices.gte('created_at', since.toISOString());
      if (before) notices = notices.lt('created_at', before.toISOString());
      return notices;
    }),

  markAllRead: (recipientId: string) => NotificationService.markAllRead(recipientId),

  getUnreadCount: (recipientId: string | null | undefined) => NotificationService.getUnreadCount(recipientId),
};
