import { ownNotifications } from '../../notifications/ownNotifications';

/** Notifications about changes that also affect tickets. */
const EVENT_CHANGE_TYPES = ['event_changed', 'event_cancelled', 'event_back'];
/** Spreads the requests of a large event's guests over time. */
const MAX_JITTER_MS = 3000;

const cacheUpcomingTickets = (userId: string) =>
  import('./ticketManager').then(
    ({ TicketManager }) => TicketManager.cacheUpcoming(userId),
    () => {},
  );

/**
 * Updates the user's offline tickets when an event is moved, cancelled or restored, because guests may have
 * no signal on the way. Returns an unsubscribe function.
 */
export const watchTicketChanges = (userId: string) =>
  ownNotifications.watch(userId, {
    onRow({ type = '' }, isNew) {
      if (isNew && EVENT_CHANGE_TYPES.includes(type))
        setTimeout(cacheUpcomingTickets, Math.random() * MAX_JITTER_MS, userId);
    },
  });
