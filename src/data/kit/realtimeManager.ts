import { backendClient, isBackendEnabled } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { type RowSubscription, watchRowChanges } from '../../core/backend/useRowChanges';
import { normalizeEvent } from '../events/normalizeEvent';
import type { Event, LiveCheckIn } from '../records';
import { invalidate } from './invalidate';

type Callback<T> = ((value: T) => void) | null;

const channels = new Map<string, () => void>();

/** Opens a subscription and closes an older one with the same name. Returns a function that closes it. */
function openFeed(name: string, topic: string, feeds: RowSubscription[], reload: () => void) {
  if (!isBackendEnabled) return () => {};
  channels.get(name)?.();
  const close = watchRowChanges(topic, feeds, { reload, resubscribe: true });
  channels.set(name, close);
  return () => {
    close();
    if (channels.get(name) === close) channels.delete(name);
  };
}

export const RealtimeManager = {
  /**
   * Subscribes to new, changed and deleted events. `onRemoved` receives the IDs of deleted ones; `onReturn`
   * is called after a reconnect, when changes may have been missed.
   */
  subscribeToFeed(
    onInsert?: Callback<Event>,
    onUpdate?: Callback<Event>,
    { onRemoved, onReturn }: { onRemoved?: (eventId: string) => void; onReturn?: () => void } = {},
  ) {
    const remove = (eventId: string) => {
      invalidate('event', { eventId });
      onRemoved?.(eventId);
    };
    const invalidateData = () => invalidate('event', {});
    const end = openFeed(
      'feed_realtime',
      'events_feed',
      [
        {
          table: 'events',
          event: 'INSERT',
          onRow: (change) => {
            const event = normalizeEvent(change.new);
            invalidate('event', { eventId: event.id });
            onInsert?.(event);
          },
        },
        {
          table: 'events',
          event: 'UPDATE',
          // Counts are broadcast in batches: see `watchEventCounts`.
          filter: 'only_counted=eq.false',
          onRow: (change) => {
            const event = normalizeEvent(change.new);
            invalidate('eventRow', { eventId: event.id });
            onUpdate?.(event);
          },
        },
        // RLS hides deleted events and therefore their changes, so deletions arrive through a separate table.
        { table: 'event_removals', event: 'INSERT', onRow: ({ new: row }) => remove((row as any).event_id) },
        { table: 'events', event: 'DELETE', onRow: ({ old }) => remove((old as any).id) },
      ],
      () => {
        invalidateData();
        onReturn?.();
      },
    );
    return () => {
      end();
      // Changes are no longer received from here on.
      invalidateData();
    };
  },

  subscribeToEvent(eventId: string, onChange?: Callback<Event>) {
    const name = `event_${eventId}`;
    const invalidateData = () => invalidate('eventRow', { eventId });
    const feed: RowSubscription = {
      table: 'events',
      filter: `id=eq.${eventId}`,
      onRow: (change) => {
        // Supabase also sends DELETE events of other rows.
        if (change.eventType === 'DELETE' && change.old.id !== eventId) return;
        invalidateData();
        if (change.eventType !== 'DELETE') onChange?.(normalizeEvent(change.new));
      },
    };
    return openFeed(name, name, [feed], invalidateData);
  },

  /**
   * Calls `onCount` when the number of vibes changes. Uses the event's row, because the vibes of people in
   * ghost mode aren't readable.
   */
  subscribeToVibeCount(eventId: string, onCount?: Callback<number>) {
    const name = `vibes_${eventId}`;
    let isOpen = true;
    let last: number | undefined;
    const emitCount = (count: number) => {
      if (!isOpen || count === last) return;
      last = count;
      onCount?.(count);
    };
    const recount = async () => {
      const row = await callRead('RealtimeManager.subscribeToVibeCount', () =>
        backendClient.from('events').select('vibe_count').eq('id', eventId).maybeSingle(),
      );
      if (row) emitCount(row.vibe_count);
    };
    const feed: RowSubscription = {
      table: 'events',
      event: 'UPDATE',
      filter: `id=eq.${eventId}`,
      onRow: (change) => emitCount((change.new as Event).vibe_count),
    };
    const end = openFeed(name, name, [feed], recount);
    return () => {
      isOpen = false;
      end();
    };
  },

  subscribeToAttendees(eventId: string, onInsert?: Callback<LiveCheckIn>) {
    const name = `checkins_${eventId}`;
    const invalidateData = () => invalidate('attendees', { eventId });
    const feed: RowSubscription = {
      table: 'live_checkins',
      event: 'INSERT',
      filter: `event_id=eq.${eventId}`,
      onRow: (change) => {
        invalidateData();
        onInsert?.(change.new as LiveCheckIn);
      },
    };
    return openFeed(name, name, [feed], invalidateData);
  },

  removeAll() {
    for (const close of channels.values()) close();
    channels.clear();
  },
};
