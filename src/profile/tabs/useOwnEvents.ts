import { useEffect, useEffectEvent } from 'react';
import { OwnEvents } from '../../data/events/ownEvents';
import { queryKey } from '../../data/kit/cacheKeys';
import { persistedOwnList } from '../../data/kit/persistedList';
import { QueryCache } from '../../data/kit/queryCache';
import { usePages } from '../../data/kit/usePages';
import type { Event } from '../../data/records';
import { eventStore } from '../../eventkit/eventStore';
import { useLiveEvents } from '../../eventkit/liveEvents';
import type { ProfileSlotProps } from '../../shell/slots';

/** One of the user's event lists, synchronized with other screens. */
export function useOwnEvents(list: keyof typeof OwnEvents, { userId, refreshKey }: ProfileSlotProps) {
  const key = queryKey('own_list', userId, list);
  const events = usePages<Event>(
    key,
    async ({ from, size }) => {
      const askedAt = Date.now();
      const page = await OwnEvents[list](userId, from, from + size - 1);
      if (page) eventStore.learn(page.rows, askedAt);
      return page;
    },
    { isCached: true, refetchKey: `${refreshKey}`, persisted: persistedOwnList(key) },
  );
  useLiveEvents({ onMissed: events.reload });
  // The cached list may contain stale events, as live updates stop while it isn't mounted. Refetch it.
  const onShown = useEffectEvent(() => {
    if (events.loadedKey === `${refreshKey}` && QueryCache.get(key)) events.reload();
  });
  useEffect(() => onShown(), [key]);
  return events;
}
