import { useEffect, useState } from 'react';
import { storage } from '../../core/store/storage';
import { localDay } from '../../core/time/time';

/** Returns whether a message was dismissed today. True while loading. */
export function useDismissedToday(key: string, now: Date) {
  const [closedOn, setClosedOn] = useState<string | null>();
  useEffect(() => {
    let isGone = false;
    void storage
      .getJson<{ date?: string }>(key)
      .then((savedValue) => isGone || setClosedOn(savedValue?.date ?? null));
    return () => {
      isGone = true;
    };
  }, [key]);
  const close = () => {
    const date = localDay();
    setClosedOn(date);
    void storage.setJson(key, { date });
  };
  return { isClosed: closedOn === undefined || closedOn === localDay(now), close };
}
