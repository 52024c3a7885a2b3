import { useRowChanges } from '../../core/backend/useRowChanges';
import { CalendarManager, type OwnRsvp } from '../../data/events/feeds/calendarManager';
import { ownRowSubscriptions } from '../../data/kit/ownRowFeeds';
import { useRead } from '../../data/kit/useRead';
import { eventStore } from '../../eventkit/eventStore';

const NO_RSVPS: OwnRsvp[] = [];

/** Returns the events where the user is going or interested, including changes from other devices. */
export function useOwnRsvps(userId: string | null) {
  const { value, ...read } = useRead(userId ?? '', async () => {
    if (!userId) return NO_RSVPS;
    const askedAt = Date.now();
    const rsvps = await CalendarManager.fetchAnswered(userId);
    for (const { answer: rsvp, event } of rsvps ?? []) {
      eventStore.learn([event], askedAt);
      eventStore.updateViewerStatus(event.id, { rsvp: rsvp }, askedAt);
    }
    return rsvps;
  });
  useRowChanges(userId && `own_answers_${userId}`, ownRowSubscriptions('event_rsvps', userId), {
    reload: read.reload,
    resubscribe: true,
  });
  return { ...read, answers: value ?? NO_RSVPS };
}
