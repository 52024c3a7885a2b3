import { ownNotices } from '../../notifications/ownNotices';

/** What these notices tell stands on a ticket too. */
const NEW_PLANS = ['event_changed', 'event_cancelled', 'event_back'];
/** A full house hears of it at once, and doesn't ask in the same moment. */
const SPREAD_MS = 3000;

const keepSoon = (userId: string) =>
  import('./ticketManager').then(
    ({ TicketManager }) => TicketManager.keepSoon(userId),
    () => {},
  );

/**
 * Lays somebody's tickets by anew when one of their events moves, is off or on again: where it is they look up on their way,
 * perhaps without signal. Answers its own end.
 */
export const followPlans = (userId: string) =>
  ownNotices.watch(userId, {
    onRow({ type = '' }, isNew) {
      if (isNew && NEW_PLANS.includes(type)) setTimeout(keepSoon, Math.random() * SPREAD_MS, userId);
    },
  });
