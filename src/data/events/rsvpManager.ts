import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite, ONE_RETRY } from '../../core/backend/requests';
import { SecurityService } from '../../core/backend/security';
import { withSoftTimeout } from '../../core/withTimeout';
import { queryKey } from '../kit/cacheKeys';
import { invalidate } from '../kit/invalidate';
import { cachedRead } from '../kit/queryCache';
import { refusalText } from '../kit/refusal';
import { NotificationService } from '../notifications/notificationService';
import { refreshDeepProfile } from '../ranking/refreshDeepProfile';
import { ScoreEngine } from '../ranking/scoreEngine';
import type { RsvpStatus } from '../records';
import { OfflineTickets } from './door/offlineTickets';
import { readEventSummary } from './eventSummary';

const rsvpTapKey = (eventId: string, userId: string) => `rsvp_${eventId}_${userId}`;

/** Retries the request until it is stored. Throws the backend's own reason if it refuses. */
async function storeOrThrowRefusal(
  label: string,
  request: () => PromiseLike<{ error: unknown }>,
  options: object,
) {
  let refusal: string | null = null;
  const isStored = await callWrite(
    label,
    [
      async () => {
        const response = await request();
        refusal = refusalText(response.error);
        return response;
      },
    ],
    { ...options, hasDeadline: true },
  );
  if (!isStored && refusal) throw new Error(refusal);
  return isStored;
}

async function storeRsvp(eventId: string, userId: string, status: RsvpStatus) {
  const rsvp = { event_id: eventId, user_id: userId, status };
  const isStored = await storeOrThrowRefusal(
    'RSVPManager.upsert',
    () => backendClient.from('event_rsvps').upsert(rsvp, { onConflict: 'event_id,user_id' }),
    { baseMs: 350 },
  );
  if (isStored) afterRsvpChange(eventId, userId, status);
  return isStored;
}

/** One after the other: a ticket that was given back is not laid by after that. */
let ticketCacheQueue: Promise<unknown> = Promise.resolve();

function afterRsvpChange(eventId: string, userId: string, status: RsvpStatus) {
  invalidate('rsvp', { eventId });
  void ScoreEngine.computeVibeScore(userId);
  const isGoing = status === 'going';
  // Not everybody looks at their ticket before they stand at a door without signal.
  const cacheTickets = () =>
    import('./door/ticketManager').then(({ TicketManager }) => TicketManager.keepSoon(userId));
  ticketCacheQueue = ticketCacheQueue
    .then<unknown>(() => (isGoing ? cacheTickets() : OfflineTickets.drop(userId, eventId)))
    .catch(() => {});
  if (!isGoing) return;
  void NotificationService.notifyRsvp(eventId);
  void refreshDeepProfile(userId);
}

/** Stores the RSVP "going" with a place in the tier. */
async function storeTierRsvp(eventId: string, userId: string, tierId: string) {
  const isStored = await storeOrThrowRefusal(
    'RSVPManager.book',
    () =>
      backendClient.rpc('upsert_rsvp_tier', { p_event_id: eventId, p_user_id: userId, p_tier_id: tierId }),
    ONE_RETRY,
  );
  if (isStored) afterRsvpChange(eventId, userId, 'going');
  return isStored;
}

async function deleteRsvp(eventId: string, userId: string) {
  const removed = await callWrite('RSVPManager.remove', [
    () => backendClient.from('event_rsvps').delete().match({ event_id: eventId, user_id: userId }),
  ]);
  if (removed) {
    afterRsvpChange(eventId, userId, 'cancelled');
  }
  return removed;
}

export const RSVPManager = {
  /** Stores a person's one answer to an event. Raises for the event's own organiser, and the backend's reason to refuse. */
  async upsert(eventId: string, userId: string, status: RsvpStatus): Promise<boolean> {
    return SecurityService.once(rsvpTapKey(eventId, userId), status, 1500, async () => {
      // On a dead line the answer itself would wait behind it.
      if ((await withSoftTimeout(readEventSummary(eventId)))?.author_id === userId)
        throw new Error('Organisers cannot RSVP to their own events.');
      return storeRsvp(eventId, userId, status);
    });
  },

  /** Books a place in a tier of the event. Raises the backend's own reason when it refuses. */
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

  /** What is stored, and since when; null for none, undefined when it could not be read. */
  getAnswer: (eventId: string, userId: string) =>
    callRead('RSVPManager.getAnswer', () =>
      backendClient
        .from('event_rsvps')
        .select('status, answered_at')
        .match({ event_id: eventId, user_id: userId })
        .maybeSingle(),
    ),

  /** Everybody who is going, people who hide their whereabouts included. */
  async getGoingCount(eventId: string): Promise<number> {
    const row = await callRead('RSVPManager.getGoingCount', () =>
      backendClient.from('events').select('going').eq('id', eventId).maybeSingle(),
    );
    return row?.going ?? 0;
  },

  /** The newest 200 answers that the viewer may see. */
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
