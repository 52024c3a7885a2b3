/*
 * Supplies the path map with its data and its actions. One read delivers stops, crossings and
 * stars, and changes to RSVPs, events or blocks run the same `reload` rather than patching the
 * value. New stars are kept in local state, on top of those that were read.
 */
import { useState } from 'react';
import { useRowChanges } from '../../core/backend/useRowChanges';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { giveStar } from '../../data/events/night/presence';
import { ownRowSubscriptions } from '../../data/kit/ownRowFeeds';
import { useRead } from '../../data/kit/useRead';
import { readPathMap } from '../../data/people/pathMap';
import { isEventUnavailable } from '../../eventkit/eventAvailability';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { useBlockChanges } from '../person/useBlockChanges';

const DISPLAYED_FIELDS = ['title', 'city', 'event_date', 'event_time', 'lat', 'lon'] as const;

/** Planned stops and crossings, updated after RSVP changes on any screen or device. */
export function usePathMap(userId: string) {
  const { state, value, reload } = useRead(userId, () => readPathMap(userId));
  const [isPulledToRefresh, setPulledToRefresh] = useState(false);
  const [starredIds, setStarredIds] = useState<readonly string[]>([]);
  const change = useOptimisticWrite();

  useRowChanges(`path_map_${userId}`, ownRowSubscriptions('event_rsvps', userId), {
    reload,
    resubscribe: true,
  });
  useLiveEvents({
    onChanged(event) {
      // Before the first read, or for an event that isn't a stop, this is undefined and the change
      // is ignored. A field missing from `event` counts as unchanged.
      const plannedEvent = value?.stops.find(({ event_id }) => event_id === event.id)?.events;
      // Ignore changes of fields that aren't displayed, such as the vibe count.
      if (
        plannedEvent &&
        (isEventUnavailable(event) ||
          DISPLAYED_FIELDS.some((name) => name in event && event[name] !== plannedEvent[name]))
      )
        reload();
    },
    onMissed: reload,
  });
  useBlockChanges(reload);
  // Setting state while rendering makes React render again at once. The condition ends that after
  // one pass, and an error clears the flag as well.
  if (isPulledToRefresh && state !== 'loading') setPulledToRefresh(false);

  return {
    state,
    isRead: !!value,
    stops: value?.stops ?? [],
    crossings: value?.crossings ?? [],
    // Local ids stay after a reload, so a star just given doesn't depend on the next read.
    isStarred: (personId: string) => starredIds.includes(personId) || !!value?.starredIds.includes(personId),
    star: (personId: string) =>
      void change({
        key: personId,
        apply: () => setStarredIds((ids) => [...ids, personId]),
        // Removes only this person, so other stars given in the meantime survive a failed write.
        undo: () => setStarredIds((ids) => ids.filter((id) => id !== personId)),
        write: () => giveStar(userId, personId),
        message: 'Your star was not sent. Try again.',
      }),
    reload,
    isRefreshing: isPulledToRefresh,
    // Only this sets the flag; reloads caused by changes don't report `isRefreshing`.
    refresh() {
      reload();
      setPulledToRefresh(true);
    },
  };
}

export type PathMapData = ReturnType<typeof usePathMap>;
