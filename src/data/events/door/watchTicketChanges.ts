import { ownNotifications } from '../../notifications/ownNotifications';

/** What these notices tell stands on a ticket too. */
const EVENT_CHANGE_TYPES = ['event_changed', 'event_cancelled', 'event_back'];
/** A full house hears of it at once, and doesn't ask in the same moment. */
const MAX_JITTER_MS = 3000;

const cacheUpcomingTickets = (userId: string) =>
  import('./ticketManager').then(
    ({ TicketManager }) => TicketManager.keepSoon(userId),
    () => {},
  );

/**
 * Lays somebody's tickets by anew when one of their events moves, is off or on again: where it is they look up on their way,
 * perhaps without signal. Answers its own end.
 */
export const watchTicketChanges = (userId: string) =>
  ownNotifications.watch(userId, {
    onRow({ type = '' }, isNew) {
      if (isNew && EVENT_CHANGE_TYPES.includes(type))
        setTimeout(cacheUpcomingTickets, Math.random() * MAX_JITTER_MS, userId);
    },
  });
