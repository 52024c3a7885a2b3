import { useEffect, useEffectEvent, useState } from 'react';
import { tell } from '../../core/tell';
import { debounce } from '../../data/kit/debounce';
import { keptUnder } from '../../data/kit/keptUnder';
import { usePages } from '../../data/kit/usePages';
import { type Notice, NotificationManager } from '../../data/notifications/notificationManager';
import { NotificationService } from '../../data/notifications/notificationService';
import { ownNotices } from '../../data/notifications/ownNotices';
import { withFurther } from '../withFurther';
import { isInSegment, periodOf, SEGMENTS, type Segment } from './notice';
import { useLookedAt } from './useLookedAt';

/** Notices that come together cause one load. */
const JOIN_MS = 300;
/** Long enough to see what is new. */
const SEEN_MS = 1500;

/** As many as most people have in a week. */
const NEWEST = 100;

/**
 * The signed-in person's notices of a period, newest first; all count as read once they were looked at for a moment.
 * Until another is chosen it is the newest period that has any: who comes after midnight sees what the night brought.
 */
export function useNotices(userId: string, isInFront: boolean, now: Date) {
  const list = usePages<Notice>(`pings ${userId}`, ({ size }) => NotificationManager.fetch(userId, size), {
    size: NEWEST,
    kept: keptUnder(`@zuzez_pings_${userId}_v1`),
  });
  const [chosen, choose] = useState<Segment | null>(null);
  const hasSome = (one: Segment) => list.rows.some(({ created_at }) => isInSegment(created_at, one, now));
  const segment = chosen ?? SEGMENTS.find(hasSome) ?? 'Today';
  const period = periodOf(segment, now);
  const oldest = list.rows.at(-1);
  // The newest of somebody well known are all of today.
  const isCut = list.hasMore && !!oldest && !(period.since && new Date(oldest.created_at) < period.since);
  const further = usePages<Notice>(
    isCut ? `pings ${userId} ${segment}` : null,
    ({ size, from }) => NotificationManager.fetch(userId, size, { ...period, from }),
    { part: now.toDateString() },
  );
  const known = list.rows.filter(({ created_at }) => isInSegment(created_at, segment, now));
  const shown = isCut
    ? withFurther(list, known, further, ({ id }) => id)
    : { ...list, rows: known, more: () => {} };

  const change = (next: Parameters<typeof list.change>[0]) => {
    list.change(next);
    further.change(next);
  };
  const reload = useEffectEvent(shown.reload);
  const hear = useEffectEvent((notice: Partial<Notice>) => change(notice));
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
    if (isStored) change((notice) => ({ ...notice, read: true }));
    return isStored;
  };
  const isLookedAt = useLookedAt() && isInFront;
  const see = useEffectEvent(() => {
    // What comes now doesn't take away what is being read.
    if (list.rows.length > 0) choose(segment);
    void markAll();
  });
  useEffect(() => {
    if (!isLookedAt) return;
    const timer = setTimeout(() => see(), SEEN_MS);
    return () => clearTimeout(timer);
  }, [isLookedAt]);
  const arrive = useEffectEvent(() => {
    if (list.rows.some(({ read }) => !read)) choose(null);
  });
  useEffect(() => {
    if (isInFront) arrive();
  }, [isInFront]);

  return {
    ...shown,
    segment,
    choose,
    hasUnread: [...list.rows, ...further.rows].some(({ read }) => !read),
    async markRead({ id, read }: Notice) {
      if (!read && (await NotificationManager.markRead(id))) change({ id, read: true });
    },
    async markAllRead() {
      if (!(await markAll())) tell('Your Pings could not be marked as read. Try again.', 'error');
    },
  };
}
