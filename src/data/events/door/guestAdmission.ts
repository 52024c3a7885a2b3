import { backendClient, isTransientFailure } from '../../../core/backend/backendClient';
import { currentUserId } from '../../../core/backend/currentUser';
import { retryOnce } from '../../../core/backend/requests';
import { log } from '../../../core/log';
import { clearIdempotencyId, findPendingRequest, getIdempotencyId } from '../../kit/idempotencyId';
import { refusalText } from '../../kit/refusal';
import type { RsvpTier } from '../../records';
import type { GuestListEntry } from './guestList';

/** Who stood at the door, and how it went. */
export interface DoorGuest {
  user_id: string;
  username: string;
  avatar_url: string | null;
  vibe_score: number | null;
  /** What they had answered. */
  status: string;
  /** The row that let them in, now or before. */
  admission_id: string | null;
  admitted_at: string | null;
  /** Why somebody who is going was not let in. */
  refusal: string | null;
  /** What they booked, where the event has several kinds of places. */
  tier: Pick<RsvpTier, 'name' | 'price'> | null;
  /** How many are in. */
  door: number;
}

export type AdmissionResult =
  /** `isNew`: by this very attempt. */
  | { arrival: DoorGuest; isNew: boolean }
  /** Nobody was found. */
  | { arrival: null }
  /** The backend says why not. */
  | { refusal: string }
  /** It could not be stored. */
  | 'failed'
  /** Nobody can say whether it was stored: ask again, and nobody is turned away for it. */
  | 'unanswered';

interface AdmissionResponse {
  data: unknown;
  error: { message: string } | null;
  status: number;
}

const attemptKeyPrefix = async (eventId: string) => `door ${await currentUserId()} ${eventId} `;
/** An attempt whose end nobody has seen yet goes on under the same id, also when the app was closed over a bad line. */
const attemptKey = async (eventId: string, guest: string) =>
  (await attemptKeyPrefix(eventId)) + guest.toLowerCase();

/** The attempt here that let somebody in and whose end nobody has seen: by their code, or another way of typing their name. */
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

/** Lets guests in. The backend decides, and knows which of several doors was first. */
export const GuestAdmission = {
  byTicket: (eventId: string, userId: string, ticket: string) =>
    admitGuest(eventId, userId, (id) =>
      backendClient.rpc('secure_check_in', {
        p_id: id,
        p_event_id: eventId,
        p_user_id: userId,
        p_ticket: ticket,
      }),
    ),

  /** By username or ticket reference. */
  byName: (eventId: string, text: string) =>
    admitGuest(eventId, text, (id) =>
      backendClient.rpc('check_in_attendee', { p_id: id, p_event_id: eventId, p_text: text }),
    ),

  /** Undoes the check-in that the list shows. Returns how many guests are in now, or the backend's reason if it gave one. */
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

  /** The organiser has seen how it ended: whoever comes again now is told that they are in. */
  async seen(eventId: string, guest: string, result: AdmissionResult) {
    await clearIdempotencyId(await attemptKey(eventId, guest));
    const arrival = typeof result === 'object' && 'arrival' in result && result.arrival;
    const openAttemptKey = arrival && (await findOpenAttempt(eventId, arrival));
    if (openAttemptKey) await clearIdempotencyId(openAttemptKey);
  },
};
