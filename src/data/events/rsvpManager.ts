import { backendClient } from '../../core/backend/backendClient';
import { AGAIN, callRead, callWrite } from '../../core/backend/requests';
import { SecurityService } from '../../core/backend/security';
import { soon } from '../../core/withTimeout';
import { keyOf } from '../kit/cacheKeys';
import { outdated } from '../kit/outdated';
import { cachedRead } from '../kit/queryCache';
import { refusalText } from '../kit/refusal';
import { NotificationService } from '../notifications/notificationService';
import { renewDeepProfile } from '../ranking/renewDeepProfile';
import { ScoreEngine } from '../ranking/scoreEngine';
import type { RsvpStatus } from '../records';
import { KeptTickets } from './door/keptTickets';
import { eventHead } from './eventHead';

const tapKey = (eventId: string, userId: string) => `rsvp_${eventId}_${userId}`;

/** Retries the request until it is stored. Throws the backend's own reason if it refuses. */
async function storeOrTell(label: string, request: () => PromiseLike<{ error: unknown }>, options: object) {
  let refusal: string | null = null;
  const stored = await callWrite(
    label,
    [
      async () => {
        const answer = await request();
        refusal = refusalText(answer.error);
        return answer;
      },
    ],
    { ...options, isAwaited: true },
  );
  if (!stored && refusal) throw new Error(refusal);
  return stored;
}

async function storeAnswer(eventId: string, userId: string, status: RsvpStatus) {
  const answer = { event_id: eventId, user_id: userId, status };
  const stored = await storeOrTell(
    'RSVPManager.upsert',
    () => backendClient.from('event_rsvps').upsert(answer, { onConflict: 'event_id,user_id' }),
    { baseMs: 350 },
  );
  if (stored) followAnswer(eventId, userId, status);
  return stored;
}

/** One after the other: a ticket that was given back is not laid by after that. */
let keeping: Promise<unknown> = Promise.resolve();

function followAnswer(eventId: string, userId: string, status: RsvpStatus) {
  outdated('rsvp', { eventId });
  void ScoreEngine.computeVibeScore(userId);
  const isGoing = status === 'going';
  // Not everybody looks at their ticket before they stand at a door without signal.
  const keep = () =>
    import('./door/ticketManager').then(({ TicketManager }) => TicketManager.keepSoon(userId));
  keeping = keeping
    .then<unknown>(() => (isGoing ? keep() : KeptTickets.drop(userId, eventId)))
    .catch(() => {});
  if (!isGoing) return;
  void NotificationService.notifyRsvp(eventId);
  void renewDeepProfile(userId);
}

/** Stores the RSVP "going" with a place in the tier. */
async function storeBooking(eventId: string, userId: string, tierId: string) {
  const stored = await storeOrTell(
    'RSVPManager.book',
    () =>
      backendClient.rpc('upsert_rsvp_tier', { p_event_id: eventId, p_user_id: userId, p_tier_id: tierId }),
    AGAIN,
  );
  if (stored) followAnswer(eventId, userId, 'going');
  return stored;
}

async function takeAnswerBack(eventId: string, userId: string) {
  const removed = await callWrite('RSVPManager.remove', [
    () => backendClient.from('event_rsvps').delete().match({ event_id: eventId, user_id: userId }),
  ]);
  if (removed) {
    followAnswer(eventId, userId, 'cancelled');
  }
  return removed;
}

export const RSVPManager = {
  /** Stores a person's one answer to an event. Raises for the event's own organiser, and the backend's reason to refuse. */
  async upsert(eventId: string, userId: string, status: RsvpStatus): Promise<boolean> {
    return SecurityService.once(tapKey(eventId, userId), status, 1500, async () => {
      // On a dead line the answer itself would wait behind it.
      if ((await soon(eventHead(eventId)))?.author_id === userId)
        throw new Error('Organisers cannot RSVP to their own events.');
      return storeAnswer(eventId, userId, status);
    });
  },

  /** Books a place in a tier of the event. Raises the backend's own reason when it refuses. */
  book: (eventId: string, userId: string, tierId: string): Promise<boolean> =>
    SecurityService.once(tapKey(eventId, userId), `tier ${tierId}`, 0, () =>
      storeBooking(eventId, userId, tierId),
    ),

  remove: (eventId: string, userId: string): Promise<boolean> =>
    SecurityService.once(tapKey(eventId, userId), null, 0, () => takeAnswerBack(eventId, userId)),

  async getUserStatus(eventId: string, userId: string | null | undefined): Promise<RsvpStatus | null> {
    if (!userId) return null;
    const answer = await RSVPManager.getAnswer(eventId, userId);
    return (answer?.status as RsvpStatus | undefined) ?? null;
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
      keyOf('rsvps', eventId),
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
