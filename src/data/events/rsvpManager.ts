import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, callWrite } from '../../core/backend/requests';
import { SecurityService } from '../../core/backend/security';
import { withSoftTimeout } from '../../core/withTimeout';
import { queryKey } from '../kit/cacheKeys';
import { invalidate } from '../kit/invalidate';
import { cachedRead } from '../kit/queryCache';
import { NotificationService } from '../notifications/notificationService';
import { refreshDeepProfile } from '../ranking/refreshDeepProfile';
import { ScoreEngine } from '../ranking/scoreEngine';
import type { RsvpStatus } from '../records';
import { OfflineTickets } from './door/offlineTickets';
import { readEventSummary } from './eventSummary';

const rsvpTapKey = (eventId: string, userId: string) => `rsvp_${eventId}_${userId}`;

async function storeRsvp(eventId: string, userId: string, status: RsvpStatus) {
  const rsvp = { event_id: eventId, user_id: userId, status };
  const { isStored, reason } = await callStore('RSVPManager.upsert', () =>
    backendClient.from('event_rsvps').upsert(rsvp, { onConflict: 'event_id,user_id' }),
  );
  if (reason) throw new Error(reason);
  if (isStored) afterRsvpChange(eventId, userId, status);
  return !!isStored;
}

/** Runs the changes one after the other, so that a cancelled ticket isn't saved again afterwards. */
let ticketCacheQueue: Promise<unknown> = Promise.resolve();

function afterRsvpChange(eventId: string, userId: string, status: RsvpStatus) {
  invalidate('rsvp', { eventId });
  void ScoreEngine.computeVibeScore(userId);
  const isGoing = status === 'going';
  // Save the ticket now: many guests only open it at the door, where there may be no signal.
  const cacheTickets = () =>
    import('./door/ticketManager').then(({ TicketManager }) => TicketManager.cacheUpcoming(userId));
  ticketCacheQueue = ticketCacheQueue
    .then<unknown>(() => (isGoing ? cacheTickets() : OfflineTickets.remove(userId, eventId)))
    .catch(() => {});
  if (!isGoing) return;
  void NotificationService.notifyRsvp(eventId);
  void refreshDeepProfile(userId);
}

/** Stores the RSVP "going" with a place in the tier. */
async function storeTierRsvp(eventId: string, userId: string, tierId: string) {
  const { isStored, reason } = await callStore('RSVPManager.book', () =>
    backendClient.rpc('upsert_rsvp_tier', { p_event_id: eventId, p_user_id: userId, p_tier_id: tierId }),
  );
  if (reason) throw new Error(reason);
  if (isStored) afterRsvpChange(eventId, userId, 'going');
  return !!isStored;
}

async function deleteRsvp(eventId: string, userId: string) {
  const removed = await callWrite('RSVPManager.remove', () =>
    backendClient.from('event_rsvps').delete().match({ event_id: eventId, user_id: userId }),
  );
  if (removed) {
    afterRsvpChange(eventId, userId, 'cancelled');
  }
  return removed;
}

export const RSVPManager = {
  /** Stores the user's RSVP. Throws for the event's organiser, or the backend's reason if it refuses. */
  async upsert(eventId: string, userId: string, status: RsvpStatus): Promise<boolean> {
    return SecurityService.once(rsvpTapKey(eventId, userId), status, 1500, async () => {
      // Limit the wait: on a dead connection the RSVP itself would be delayed.
      if ((await withSoftTimeout(readEventSummary(eventId)))?.author_id === userId)
        throw new Error('Organisers cannot RSVP to their own events.');
      return storeRsvp(eventId, userId, status);
    });
  },

  /** Books a seat in a tier. Throws the backend's reason if it refuses. */
  book: (eventId: string, userId: string, tierId: string): Promise<boolean> =>
    SecurityService.once(rsvpTapKey(eventId, userId), `tier ${tierId}`, 0, () =>
      storeTierRsvp(eventId, userId, tierId),
    ),

  remove: (eventId: string, userId: string): Promise<boolean> =>
    SecurityService.once(rsvpTapKey(eventId, userId), null, 0, () => deleteRsvp(eventId, userId)),

  async getUserStatus(eventId: string, userId: string | null | undefined): Promise<RsvpStatus | null> {
    if (!userId) return null;
    const rsvp = await RSVPManager.getAnswer(eventId, userId);
    return (rsvp?.status as RsvpStatus | undefined) ?? null;
  },

  /** Returns the stored RSVP with its time; null if there is none, undefined if the request fails. */
  getAnswer: (eventId: string, userId: string) =>
    callRead('RSVPManager.getAnswer', () =>
      backendClient
        .from('event_rsvps')
        .select('status, answered_at')
        .match({ event_id: eventId, user_id: userId })
        .maybeSingle(),
    ),

  /** Returns the number of "going" RSVPs, including those of people whose names aren't visible. */
  async getGoingCount(eventId: string): Promise<number> {
    const row = await callRead('RSVPManager.getGoingCount', () =>
      backendClient.from('events').select('going').eq('id', eventId).maybeSingle(),
    );
    return row?.going ?? 0;
  },

  /** Returns the newest 200 RSVPs that the viewer may see. */
  async getEventRSVPs(eventId: string) {
    const rows = await cachedRead(
      queryKey('rsvps', eventId),
      () =>
        callRead('RSVPManager.getEventRSVPs', () =>
          backendClient
            .from('event_rsvps')
            .select('status, user_id, profiles(username, avatar_url)')
            .eq('event_id', eventId)
            .order('created_at', { ascending: false })
            .limit(200),
        ),
      60_000,
    );
    return rows ?? [];
  },
};
