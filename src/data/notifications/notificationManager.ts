import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { openRowFeed } from '../../core/backend/useRowFeed';
import { keyOf } from '../kit/cacheKeys';
import { outdated } from '../kit/outdated';
import { QueryCache } from '../kit/queryCache';
import type { Notification } from '../records';
import { NotificationService } from './notificationService';

export const NotificationManager = {
  /** Newest first; without a connection what was read last. */
  async fetch(recipientId: string | null | undefined, limit = 100): Promise<Notification[]> {
    if (!recipientId) return [];
    const key = keyOf('notifs', recipientId);
    const stale = QueryCache.getStale<Notification[]>(key);
    const rows = await callRead('NotificationManager.fetch', () =>
      backendClient
        .from('notifications')
        .select('*')
        .eq('recipient_id', recipientId)
        .order('created_at', { ascending: false })
        .limit(limit),
    );
    if (!rows) return stale ?? [];
    QueryCache.set(key, rows, 30_000);
    return rows;
  },

  markRead: (id: string) =>
    callWrite('NotificationManager.markRead', () =>
      backendClient.from('notifications').update({ read: true }).eq('id', id).select('id'),
    ),

  async markAllRead(recipientId: string): Promise<boolean> {
    const marked = await callWrite('NotificationManager.markAllRead', () =>
      backendClient
        .from('notifications')
        .update({ read: true })
        .eq('recipient_id', recipientId)
        .eq('read', false),
    );
    if (marked) outdated('notification', { userId: recipientId });
    return marked;
  },

  getUnreadCount: (recipientId: string | null | undefined) => NotificationService.getUnreadCount(recipientId),

  subscribe(recipientId: string, onInsert?: (notice: Notification) => void) {
    const forget = () => outdated('notification', { userId: recipientId });
    return openRowFeed(
      `notifs_${recipientId}`,
      [
        {
          table: 'notifications',
          event: 'INSERT',
          filter: `recipient_id=eq.${recipientId}`,
          onRow: (change) => {
            forget();
            onInsert?.(change.new as Notification);
          },
        },
      ],
      { reload: forget, resubscribe: true },
    );
  },
};
