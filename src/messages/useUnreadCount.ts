import { useEffect, useEffectEvent, useState } from 'react';
import { useRowFeed } from '../core/backend/useRowFeed';
import { useLatest } from '../core/hooks/useLatest';
import { NotificationService } from '../data/notifications/notificationService';
import { useAuth } from '../shell/session/useAuth';

/** How many notices the signed-in person has not read; 0 for a guest. */
export function useUnreadCount(): number {
  const userId = useAuth().user?.id ?? null;
  const [counted, setCounted] = useState({ userId, count: 0 });
  const startCount = useLatest();

  const recount = async () => {
    const isLatest = startCount();
    const count = await NotificationService.getUnreadCount(userId);
    if (count !== undefined && isLatest()) setCounted({ userId, count });
  };
  const countFirst = useEffectEvent(recount);
  useEffect(() => void countFirst(), [userId]);
  useRowFeed(
    userId && `unread_count_${userId}`,
    [{ table: 'notifications', filter: `recipient_id=eq.${userId}` }],
    { reload: recount, resubscribe: true },
  );
  return counted.userId === userId ? counted.count : 0;
}
