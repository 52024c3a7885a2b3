import { useEffect, useEffectEvent } from 'react';
import type { CachedFeed } from '../../data/events/cachedEvents';
import type { Event } from '../../data/records';
import { eventStore } from '../../eventkit/eventStore';

const CACHE_DELAY_MS = 1000;

const loadEventCache = () => import('../../data/events/cachedEvents');

/** The list's own rows stay as they were read. */
const withStoredFields = (event: Event) => ({
  ...event,
  ...eventStore.event(event.id),
  _readAt: eventStore.readAt(event.id),
});

interface UseCachedFeedOptions {
  userId: string | null;
  isReady: boolean;
  /** The list that the feed opens with, as it stands now; null while another one is shown, or none was read. */
  events: Event[] | null;
  onFound: (found: CachedFeed) => void;
}

/** Keeps the opening list for the next visit, and tells the one of the last: it holds what this person may see. */
export function useCachedFeed({ userId, isReady, events, onFound }: UseCachedFeedOptions) {
  'use no memo'; // it draws nothing, and its code is there before the first card
  const handleFound = useEffectEvent(onFound);
  useEffect(() => {
    if (!isReady) return;
    let isUnmounted = false;
    loadEventCache()
      .then(({ getCachedFeed }) => getCachedFeed(userId))
      .then((cachedFeed) => cachedFeed && !isUnmounted && handleFound(cachedFeed))
      .catch(() => {});
    return () => {
      isUnmounted = true;
    };
  }, [isReady, userId]);

  useEffect(() => {
    if (!events?.length) return;
    const cacheList = () =>
      loadEventCache()
        .then(({ cacheFeed }) => cacheFeed(events.map(withStoredFields), userId))
        .catch(() => {});
    const timer = setTimeout(cacheList, CACHE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [events, userId]);
}
