import { useEffect, useEffectEvent } from 'react';
import type { CachedFeed } from '../../data/events/cachedEvents';
import type { Event } from '../../data/records';
import { eventStore } from '../../eventkit/eventStore';

const CACHE_DELAY_MS = 1000;

const loadEventCache = () => import('../../data/events/cachedEvents');

/** Adds the stored values to an event. The list's own `_…` fields stay. */
const withStoredFields = (event: Event) => ({
  ...event,
  ...eventStore.event(event.id),
  _readAt: eventStore.readAt(event.id),
});

interface UseCachedFeedOptions {
  userId: string | null;
  isReady: boolean;
  /** Current events of the initial list; null if another list is shown or none has loaded. */
  events: Event[] | null;
  onLoaded: (cachedFeed: CachedFeed) => void;
}

/**
 * Caches the initial list for the next visit. Calls `onLoaded` with the cached list of the last visit if it
 * belongs to this user.
 */
export function useCachedFeed({ userId, isReady, events, onLoaded }: UseCachedFeedOptions) {
  'use no memo'; // renders nothing and must load before the first card, so keep it small
  const handleFound = useEffectEvent(onLoaded);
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
