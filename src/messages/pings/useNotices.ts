import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { tell } from '../../core/tell';
import { debounce } from '../../data/kit/debounce';
import { keptUnder } from '../../data/kit/keptUnder';
import { usePages } from '../../data/kit/usePages';
import { type Notice, NotificationManager } from '../../data/notifications/notificationManager';
import { NotificationService } from '../../data/notifications/notificationService';
import { ownNotices } from '../../data/notifications/ownNotices';
import { useUnreadCount } from '../useUnreadCount';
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
 * The signed-in person's notices of a period, newest first; they count as read once they were looked at for a moment.
 * Until another is chosen it is the newest period with something unread, else the newest that has any: who comes after
 * midnight sees what the night brought.
 */
export function useNotices(userId: string, isInFront: boolean, now: Date) {
  const day = now.toDateString();
  const list = usePages<Notice>(`pings ${userId}`, ({ size }) => NotificationManager.fetch(userId, size), {
    size: NEWEST,
    kept: keptUnder(`@zuzez_pings_${userId}_v1`),
  });
  const [choice, setChoice] = useState<{ segment: Segment; on: string } | null>(null);
  // After a night in the pocket "Today" would be empty.
  const chosen = choice?.on === day ? choice.segment : null;
  const choose = (next: Segment | null) => setChoice(next && { segment: next, on: day });
  const newestOf = (rows: Notice[]) =>
    SEGMENTS.find((one) => rows.some(({ created_at }) => isInSegment(created_at, one, now)));
  const segment = chosen ?? newestOf(list.rows.filter(({ read }) => !read)) ?? newestOf(list.rows) ?? 'Today';
  const period = periodOf(segment, now);
  const oldest = list.rows.at(-1);
  // The newest of somebody well known are all of today.
  const isCut = list.hasMore && !!oldest && !(period.since && new Date(oldest.created_at) < period.since);
  const further = usePages<Notice>(
    isCut ? `pings ${userId} ${segment}` : null,
    ({ size, from }) => NotificationManager.fetch(userId, size, { ...period, from }),
    { part: day },
  );
  const known = list.rows.filter(({ created_at }) => isInSegment(created_at, segment, now));
  const shown = isCut
    ? withFurther(list, known, further, ({ id }) => id)
    : { ...list, rows: known, more: () => {} };

  // Some may wait further back than anything was read.
  const hasUnread = useUnreadCount() > 0 || shown.rows.some(({ read }) => !read);

  const change = (next: Parameters<typeof list.change>[0]) => {
    list.change(next);
    further.change(next);
  };
  const reload = useEffectEvent(shown.reload);
  const readOn = useRef(day);
  useEffect(() => {
    if (readOn.current !== day) reload();
    readOn.current = day;
  }, [day]);
  const hear = useEffectEvent((notice: Partial<Notice>) => change(notice));
  useEffect(() => {
    const soon = debounce(() => reload(), JOIN_MS);
    return ownNotices.watch(userId, {
      // Whose face belongs to a new one only a load can tell.
      onRow: (notice, isNew) => (isNew ? soon() : hear(notice)),
      onReturn: soon,
    });
  }, [userId]);

  /** What comes now, or is read now, doesn't take away what one looks at. */
  const stay = () => list.rows.length > 0 && choose(segment);
  const isLookedAt = useLookedAt() && isInFront && shown.state === 'ready';
  const see = useEffectEvent(async () => {
    stay();
    if (!shown.rows.some(({ read }) => !read)) return;
    // Other periods have not been seen, whatever waits there.
    if (await NotificationManager.markPeriodRead(userId, period))
      change((notice) => (isInSegment(notice.created_at, segment, now) ? { ...notice, read: true } : notice));
  });
  /** Another one may come in under the reader's eyes. */
  const newest = shown.rows.find(({ read }) => !read)?.id;
  useEffect(() => {
    if (!isLookedAt) return;
    const timer = setTimeout(() => see(), SEEN_MS);
    return () => clearTimeout(timer);
  }, [isLookedAt, segment, newest]);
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
    hasUnread,
    async markRead({ id, read }: Notice) {
      stay();
      if (!read && (await NotificationManager.markRead(id))) change({ id, read: true });
    },
    async markAllRead() {
      stay();
      if (await NotificationService.markAllRead(userId)) change((notice) => ({ ...notice, read: true }));
      else tell('Your Pings could not be marked as read. Try again.', 'error');
    },
  };
}
