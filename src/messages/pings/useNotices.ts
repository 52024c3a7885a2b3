import { useEffect, useEffectEvent } from 'react';
import { tell } from '../../core/tell';
import { debounce } from '../../data/kit/debounce';
import { type Notice, NotificationManager } from '../../data/notifications/notificationManager';
import { NotificationService } from '../../data/notifications/notificationService';
import { ownNotices } from '../../data/notifications/ownNotices';
import { useKeptList } from '../useKeptList';
import { useLookedAt } from './useLookedAt';

/** Notices that come together cause one load. */
const JOIN_MS = 300;
/** Long enough to see what is new. */
const SEEN_MS = 1500;

const marked = (list: Notice[], isMeant: (notice: Notice) => boolean) =>
  list.some((notice) => !notice.read && isMeant(notice))
    ? list.map((notice) => (notice.read || !isMeant(notice) ? notice : { ...notice, read: true }))
    : list;

/** The signed-in person's notices, newest first; all count as read once they were looked at for a moment. */
export function useNotices(userId: string, isInFront: boolean) {
  const kept = useKeptList(`@zuzez_pings_${userId}_v1`, () => NotificationManager.fetch(userId));
  const reload = useEffectEvent(kept.reload);
  const hear = useEffectEvent((notice: Partial<Notice>) =>
    kept.change((list) =>
      list.map((shown) => (shown.id === notice.id ? { ...shown, ...notice, actor: shown.actor } : shown)),
    ),
  );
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
    if (isStored) kept.change((list) => marked(list, () => true));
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
    ...kept,
    async markRead({ id, read }: Notice) {
      if (!read && (await NotificationManager.markRead(id)))
        kept.change((list) => marked(list, (notice) => notice.id === id));
    },
    async markAllRead() {
      if (!(await markAll())) tell('Your Pings could not be marked as read. Try again.', 'error');
    },
  };
}
