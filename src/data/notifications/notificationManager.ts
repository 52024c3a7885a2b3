import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import type { Notification, Profile } from '../records';
import { NotificationService } from './notificationService';

/** A notification with the profile of the person who caused it. */
export type NotificationWithActor = Notification & { actor: Pick<Profile, 'username' | 'avatar_url'> | null };

/** `since` is inclusive, `before` exclusive. */
export interface NotificationPeriod {
  since?: Date;
  before?: Date;
}

export const NotificationManager = {
  /** Returns the notifications, newest first, optionally of one period; undefined if the request fails. */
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
    callWrite('NotificationManager.markRead', () =>
      backendClient.from('notifications').update({ read: true }).eq('id', id).select('id'),
    ),

  /** Marks the notifications of one period as read. */
  markPeriodRead: (recipientId: string, { since, before }: NotificationPeriod) =>
    callWrite('NotificationManager.markPeriodRead', () => {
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
