import { useEffect, useEffectEvent } from 'react';
import { tell } from '../../core/tell';
import { debounce } from '../../data/kit/debounce';
import { keptUnder } from '../../data/kit/keptUnder';
import { usePages } from '../../data/kit/usePages';
import { type Notice, NotificationManager } from '../../data/notifications/notificationManager';
import { NotificationService } from '../../data/notifications/notificationService';
import { ownNotices } from '../../data/notifications/ownNotices';
import { useLookedAt } from './useLookedAt';

/** Notices that come together cause one load. */
const JOIN_MS = 300;
/** Long enough to see what is new. */
const SEEN_MS = 1500;

/** All that anybody goes back to. */
const MOST = 100;

/** The signed-in person's notices, newest first; all count as read once they were looked at for a moment. */
export function useNotices(userId: string, isInFront: boolean) {
  const list = usePages<Notice>(`pings ${userId}`, ({ size }) => NotificationManager.fetch(userId, size), {
    size: MOST,
    kept: keptUnder(`@zuzez_pings_${userId}_v1`),
  });
  const reload = useEffectEvent(list.reload);
  const hear = useEffectEvent((notice: Partial<Notice>) => list.change(notice));
  useEffect(() => {
    const soon = debounce(() => reload(), JOIN_MS);
    return ownNotices.watch(userId, {
      // Whose face belongs to a new one only a load can tell.
      onRow: (notice, isNew) => (isNew ? soon() : hear(notice)),
      onReturn: soon,
    });
  }, [userId]);

  const markAll = async () => {
    const isStored = await NotificationService.markAllRead(userId);
    if (isStored) list.change((notice) => ({ ...notice, read: true }));
    return isStored;
  };
  const isLookedAt = useLookedAt() && isInFront;
  const see = useEffectEvent(markAll);
  useEffect(() => {
    if (!isLookedAt) return;
    const timer = setTimeout(() => void see(), SEEN_MS);
    return () => clearTimeout(timer);
  }, [isLookedAt]);

  return {
    ...list,
    async markRead({ id, read }: Notice) {
      if (!read && (await NotificationManager.markRead(id))) list.change({ id, read: true });
    },
    async markAllRead() {
      if (!(await markAll())) tell('Your Pings could not be marked as read. Try again.', 'error');
    },
  };
}
