import { useEffect, useState } from 'react';
import { storage } from '../../core/store/storage';
import { localDay } from '../../core/time/time';

/**
 * Returns whether a message was dismissed today, and a function to dismiss it. Counts as dismissed while
 * loading.
 */
export function useDismissedToday(key: string, now: Date) {
  const [dismissedDay, setDismissedDay] = useState<string | null>();
  useEffect(() => {
    let isUnmounted = false;
    void storage
      .getJson<{ date?: string }>(key)
      .then((savedValue) => isUnmounted || setDismissedDay(savedValue?.date ?? null));
    return () => {
      isUnmounted = true;
    };
  }, [key]);
  const close = () => {
    const date = localDay();
    setDismissedDay(date);
    void storage.setJson(key, { date });
  };
  return { isClosed: dismissedDay === undefined || dismissedDay === localDay(now), close };
}
