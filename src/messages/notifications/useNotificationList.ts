import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { showToast } from '../../core/toast';
import { debounce } from '../../data/kit/debounce';
import { persistedList } from '../../data/kit/persistedList';
import { usePages } from '../../data/kit/usePages';
import {
  NotificationManager,
  type NotificationWithActor,
} from '../../data/notifications/notificationManager';
import { NotificationService } from '../../data/notifications/notificationService';
import { ownNotifications } from '../../data/notifications/ownNotifications';
import { useUnreadCount } from '../useUnreadCount';
import { withSearchResults } from '../withSearchResults';
import {
  isInSegment,
  NOTIFICATION_SEGMENTS,
  type NotificationSegment,
  periodOfSegment,
} from './notification';
import { useIsTabVisible } from './useIsTabVisible';

/** Debounces the refetch for notifications that arrive together. */
const REFETCH_DEBOUNCE_MS = 300;
/** Time to recognise new notifications before they are marked as read. */
const MARK_READ_DELAY_MS = 1500;

/** More than most users receive in a week. */
const FIRST_PAGE_SIZE = 100;

/**
 * Notifications of one period, newest first; marked as read after being visible for a moment. Default: the
 * newest period with unread notifications, else the newest with any.
 */
export function useNotificationList(userId: string, isInFront: boolean, now: Date) {
  const day = now.toDateString();
  const list = usePages<NotificationWithActor>(
    `pings ${userId}`,
    ({ size }) => NotificationManager.fetch(userId, size),
    {
      size: FIRST_PAGE_SIZE,
      persisted: persistedList(`@zuzez_pings_${userId}_v1`),
    },
  );
  const [choice, setChoice] = useState<{ segment: NotificationSegment; on: string } | null>(null);
  // Drop the selection on a new day, as "Today" would be empty in the morning.
  const selectedSegment = choice?.on === day ? choice.segment : null;
  const choose = (next: NotificationSegment | null) => setChoice(next && { segment: next, on: day });
  const newestOf = (rows: NotificationWithActor[]) =>
    NOTIFICATION_SEGMENTS.find((candidate) =>
      rows.some(({ created_at }) => isInSegment(created_at, candidate, now)),
    );
  const segment =
    selectedSegment ?? newestOf(list.rows.filter(({ read }) => !read)) ?? newestOf(list.rows) ?? 'Today';
  const period = periodOfSegment(segment, now);
  const oldest = list.rows.at(-1);
  // For users with many notifications, the first page may not cover the whole period.
  const isIncomplete =
    list.hasMore && !!oldest && !(period.since && new Date(oldest.created_at) < period.since);
  const periodPages = usePages<NotificationWithActor>(
    isIncomplete ? `pings ${userId} ${segment}` : null,
    ({ size, from }) => NotificationManager.fetch(userId, size, { ...period, from }),
    { refetchKey: day },
  );
  const loadedInPeriod = list.rows.filter(({ created_at }) => isInSegment(created_at, segment, now));
  const displayedPages = isIncomplete
    ? withSearchResults(list, loadedInPeriod, periodPages, ({ id }) => id)
    : { ...list, rows: loadedInPeriod, more: () => {} };

  // Unread notifications may be older than the loaded ones.
  const hasUnread = useUnreadCount() > 0 || displayedPages.rows.some(({ read }) => !read);

  const change = (next: Parameters<typeof list.change>[0]) => {
    list.change(next);
    periodPages.change(next);
  };
  const reload = useEffectEvent(displayedPages.reload);
  const readDay = useRef(day);
  useEffect(() => {
    if (readDay.current !== day) reload();
    readDay.current = day;
  }, [day]);
  const applyChange = useEffectEvent((notice: Partial<NotificationWithActor>) => change(notice));
  useEffect(() => {
    const refetchSoon = debounce(() => reload(), REFETCH_DEBOUNCE_MS);
    return ownNotifications.watch(userId, {
      // New rows lack the sender's profile, so refetch.
      onRow: (notice, isNew) => (isNew ? refetchSoon() : applyChange(notice)),
      onReturn: refetchSoon,
    });
  }, [userId]);

  /** Keeps the current period when notifications arrive or are marked as read. */
  const keepSegment = () => list.rows.length > 0 && choose(segment);
  const isBeingRead = useIsTabVisible() && isInFront && displayedPages.state === 'ready';
  const markPeriodRead = useEffectEvent(async () => {
    keepSegment();
    if (!displayedPages.rows.some(({ read }) => !read)) return;
    // Mark this period only: the others weren't visible.
    if (await NotificationManager.markPeriodRead(userId, period))
      change((notice) => (isInSegment(notice.created_at, segment, now) ? { ...notice, read: true } : notice));
  });
  /** Id of the newest unread notification; a change restarts the timer below. */
  const newest = displayedPages.rows.find(({ read }) => !read)?.id;
  useEffect(() => {
    if (!isBeingRead) return;
    const timer = setTimeout(() => markPeriodRead(), MARK_READ_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isBeingRead, segment, newest]);
  const onOpened = useEffectEvent(() => {
    if (list.rows.some(({ read }) => !read)) choose(null);
  });
  useEffect(() => {
    if (isInFront) onOpened();
  }, [isInFront]);

  return {
    ...displayedPages,
    segment,
    choose,
    hasUnread,
    async markRead({ id, read }: NotificationWithActor) {
      keepSegment();
      if (!read && (await NotificationManager.markRead(id))) change({ id, read: true });
    },
    async markAllRead() {
      keepSegment();
      if (await NotificationService.markAllRead(userId)) change((notice) => ({ ...notice, read: true }));
      else showToast('Your Pings could not be marked as read. Try again.', 'error');
    },
  };
}
