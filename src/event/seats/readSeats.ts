import { createSessionGuard } from '../../core/store/userSession';
import { readEventSeats } from '../../data/events/door/eventSeats';
import { queryKey } from '../../data/kit/cacheKeys';
import { dedupe } from '../../data/kit/queryCache';
import { eventStore } from '../../eventkit/eventStore';

/** Reads booked spots and waitlists. Simultaneous calls share one request. */
export const readSeats = (eventId: string) =>
  dedupe(queryKey('places', eventId), async () => {
    const askedAt = Date.now();
    const isSameSession = createSessionGuard();
    const seats = await readEventSeats(eventId);
    if (!seats || !isSameSession()) return undefined;
    eventStore.updateViewerStatus(eventId, { tier: seats.own_tier, line: seats.own_line }, askedAt);
    return seats;
  });
