import { useEffect, useEffectEvent } from 'react';
import type { Event } from '../../data/records';
import { readFeedCache, writeFeedCache } from './feedCache';

const CACHE_MS = 1000;

interface Given {
  userId: string | null;
  isReady: boolean;
  /** The list that the feed opens with, as it stands now; null while another one is shown, or none was read. */
  events: Event[] | null;
  onFound: (events: Event[]) => void;
}

/** Keeps the opening list for the next visit, and tells the one of the last: it holds what this person may see. */
export function useLastVisit({ userId, isReady, events, onFound }: Given) {
  const find = useEffectEvent(async () => {
    const found = await readFeedCache(userId);
    if (found) onFound(found);
  });
  useEffect(() => {
    if (isReady) void find();
  }, [isReady, userId]);

  useEffect(() => {
    if (!events?.length) return;
    const timer = setTimeout(() => void writeFeedCache(events, userId), CACHE_MS);
    return () => clearTimeout(timer);
  }, [events, userId]);
}
