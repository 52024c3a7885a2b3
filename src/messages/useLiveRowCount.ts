import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { debounce } from '../data/kit/debounce';
import type { OwnRowsListener } from '../data/kit/ownRows';
import { useWhenOnline } from '../device/network/useWhenOnline';
import { useAuth } from '../shell/session/useAuth';

/**
 * Random debounce: a cancelled event notifies thousands of attendees at once, which would cause a burst of
 * requests.
 */
const RECOUNT_DELAY_MS = 300 + Math.random() * 700;

/** The subscription starts with `onReturn`, which counts. If it takes longer, count without it. */
const SUBSCRIBE_TIMEOUT_MS = 2000;

interface AddressedRow {
  id: string;
  recipient_id: string;
}

/**
 * Returns the number of unread rows for the user; 0 for signed-out users. Opening the tab recounts them,
 * because rows deleted with their sender's account send no event.
 */
export function useLiveRowCount<T extends AddressedRow>(
  rows: { watch: (userId: string, listener: OwnRowsListener<T>) => () => void },
  count: (userId: string) => Promise<number | undefined>,
  isTabInFront = false,
): number {
  const userId = useAuth().user?.id ?? null;
  const [result, setResult] = useState({ userId, count: 0 });
  const start = useLatest();
  const hasFailed = useRef(false);

  const recount = useEffectEvent(async () => {
    if (!userId) return;
    const isLatest = start();
    const now = await count(userId);
    if (!isLatest()) return;
    hasFailed.current = now === undefined;
    if (now !== undefined) setResult({ userId, count: now });
  });
  useWhenOnline(() => {
    if (hasFailed.current) void recount();
  });
  useEffect(() => {
    if (!userId) return;
    const firstCount = setTimeout(() => recount(), SUBSCRIBE_TIMEOUT_MS);
    const recountSoon = debounce(() => recount(), RECOUNT_DELAY_MS);
    const stopWatching = rows.watch(userId, {
      onRow: (row) => {
        if (row.recipient_id === userId) recountSoon();
      },
      onReturn() {
        clearTimeout(firstCount);
        recountSoon();
      },
    });
    return () => {
      clearTimeout(firstCount);
      stopWatching();
    };
  }, [userId, rows]);
  const recountOnOpen = useEffectEvent(() => {
    if (result.count) void recount();
  });
  useEffect(() => {
    if (isTabInFront) recountOnOpen();
  }, [isTabInFront]);
  return result.userId === userId ? result.count : 0;
}
