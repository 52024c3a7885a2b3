/*
 * Reads an event's counts and keeps them current: "counts" and "door" broadcasts can patch the
 * value directly, while the other two trigger a reload.
 */
import { readEventCounts } from '../data/events/eventCounts';
import { useRead } from '../data/kit/useRead';
import { useEventBroadcasts } from '../eventkit/useEventBroadcasts';

/** Stats of the event, updated live. */
export function useEventCounts(eventId: string) {
  const counts = useRead(eventId, () => readEventCounts(eventId));
  // Merges the changes, so fields missing from the broadcast keep their value.
  useEventBroadcasts(eventId, 'counts', counts.reload, (changes) =>
    counts.change((now) => ({ ...now, ...changes })),
  );
  useEventBroadcasts(eventId, 'tagged', counts.reload);
  useEventBroadcasts(eventId, 'team_counts', counts.reload);
  useEventBroadcasts(eventId, 'door', counts.reload, (door) => counts.change((now) => ({ ...now, door })));
  return counts;
}
