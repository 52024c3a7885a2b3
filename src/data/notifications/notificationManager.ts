import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import type { Notification, Profile } from '../records';
import { NotificationService } from './notificationService';

/** A notice with the face of whoever caused it. */
export type Notice = Notification & { actor: Pick<Profile, 'username' | 'avatar_url'> | null };

export const NotificationManager = {
  /** Newest first; undefined when they could not be read. */
  async fetch(recipientId: string | null | undefined, limit = 100): Promise<Notice[] | undefined> {
    if (!recipientId) return [];
    return callRead('NotificationManager.fetch', () =>
      backendClient
        .from('notifications')
        .select('*, actor:profiles!notifications_actor_id_fkey(username, avatar_url)')
        .eq('recipient_id', recipientId)
        .order('created_at', { ascending: false })
        .limit(limit),
    );
  },

  markRead: (id: string) =>
    callWrite('NotificationManager.markRead', () =>
      backendClient.from('notifications').update({ read: true }).eq('id', id).select('id'),
    ),

  markAllRead: (recipientId: string) => NotificationService.markAllRead(recipientId),

  getUnreadCount: (recipientId: string | null | undefined) => NotificationService.getUnreadCount(recipientId),
};
