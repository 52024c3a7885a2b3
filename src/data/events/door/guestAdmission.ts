import { backendClient, isTransientFailure } from '../../../core/backend/backendClient';
import { currentUserId } from '../../../core/backend/currentUser';
import { refusalText, retryOnce } from '../../../core/backend/requests';
import { log } from '../../../core/log';
import { clearIdempotencyId, findPendingRequest, getIdempotencyId } from '../../kit/idempotencyId';
import type { RsvpTier } from '../../records';
import type { GuestListEntry } from './guestList';

/** A guest at the door and the result of the check-in. */
export interface DoorGuest {
  user_id: string;
  username: string;
  avatar_url: string | null;
  vibe_score: number | null;
  /** RSVP status. */
  status: string;
  /** ID of the check-in, new or earlier. */
  admission_id: string | null;
  admitted_at: string | null;
  /** Why a guest with a "going" RSVP wasn't admitted. */
  refusal: string | null;
  /** Booked tier, if the event has tiers. */
  tier: Pick<RsvpTier, 'name' | 'price'> | null;
  /** Number of guests checked in. */
  door: number;
}

export type AdmissionResult =
  /** `isNew` is true if this attempt admitted the guest. */
  | { arrival: DoorGuest; isNew: boolean }
  /** No matching guest. */
  | { arrival: null }
  /** Rejected by the backend, with its reason. */
  | { refusal: string }
  /** Not stored. */
  | 'failed'
  /** No response, so it may be stored. Retrying is safe and won't reject the guest. */
  | 'unanswered';

interface AdmissionResponse {
  data: unknown;
  error: { message: string } | null;
  status: number;
}

const attemptKeyPrefix = async (eventId: string) => `door ${await currentUserId()} ${eventId} `;
/**
 * Key for the idempotency ID. An attempt without a confirmed result continues under the same ID, even after a
 * restart.
 */
const attemptKey = async (eventId: string, guest: string) =>
  (await attemptKeyPrefix(eventId)) + guest.toLowerCase();

/**
 * Returns the unconfirmed attempt that admitted this guest, which may have used the ticket code or another
 * spelling of the name.
 */
const findOpenAttempt = async (eventId: string, { admission_id }: DoorGuest) =>
  admission_id ? findPendingRequest(admission_id, await attemptKeyPrefix(eventId)) : undefined;

async function admitGuest(
  eventId: string,
  guest: string,
  request: (id: string) => PromiseLike<AdmissionResponse>,
): Promise<AdmissionResult> {
  const name = await attemptKey(eventId, guest);
  const id = await getIdempotencyId(name);
  let response: AdmissionResponse;
  try {
    response = await request(id);
  } catch {
    return 'unanswered';
  }
  const { data, error } = response;
  if (error) {
    if (isTransientFailure(response)) return 'unanswered';
    log.error('Door', error);
    await clearIdempotencyId(name);
    const refusal = refusalText(error);
    return refusal ? { refusal } : 'failed';
  }
  const arrival = data as DoorGuest | null;
  if (!arrival) return { arrival };
  return { arrival, isNew: arrival.admission_id === id || !!(await findOpenAttempt(eventId, arrival)) };
}

/** Checks in guests at the door. The backend resolves simultaneous scans at several doors. */
export const GuestAdmission = {
  admitByTicket: (eventId: string, userId: string, ticket: string) =>
    admitGuest(eventId, userId, (id) =>
      backendClient.rpc('secure_check_in', {
        p_id: id,
        p_event_id: eventId,
        p_user_id: userId,
        p_ticket: ticket,
      }),
    ),

  /** Accepts a username or a ticket reference. */
  admitByName: (eventId: string, text: string) =>
    admitGuest(eventId, text, (id) =>
      backendClient.rpc('check_in_attendee', { p_id: id, p_event_id: eventId, p_text: text }),
    ),

  /**
   * Undoes the check-in that the list shows. Returns how many guests are in now, or the backend's reason if
   * it gave one.
   */
  async undo(
    eventId: string,
    { id, checked_in_at }: Pick<GuestListEntry, 'id' | 'checked_in_at'>,
  ): Promise<{ door: number } | { refusal: string | null }> {
    const { data, error } = await retryOnce(() =>
      backendClient.rpc('undo_check_in', {
        p_event_id: eventId,
        p_rsvp_id: id,
        p_checked_in_at: checked_in_at ?? '',
      }),
    );
    if (!error) return { door: data };
    log.error('Door.undo', error);
    return { refusal: refusalText(error) };
  },

  /**
   * Marks the result as seen by the organiser. From then on, another scan reports that the guest is already
   * in.
   */
  async seen(eventId: string, guest: string, result: AdmissionResult) {
    await clearIdempotencyId(await attemptKey(eventId, guest));
    const arrival = typeof result === 'object' && 'arrival' in result && result.arrival;
    const openAttemptKey = arrival && (await findOpenAttempt(eventId, arrival));
    if (openAttemptKey) await clearIdempotencyId(openAttemptKey);
  },
};
