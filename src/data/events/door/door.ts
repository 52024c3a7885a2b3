import { backendClient, isTrouble } from '../../../core/backend/backendClient';
import { currentUserId } from '../../../core/backend/currentUser';
import { twice } from '../../../core/backend/requests';
import { log } from '../../../core/log';
import { forgetId, keptId, keptUnderId } from '../../kit/keptId';
import { refusalText } from '../../kit/refusal';
import type { RsvpTier } from '../../records';
import type { ListedGuest } from './guestList';

/** Who stood at the door, and how it went. */
export interface Arrival {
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

export type DoorAnswer =
  /** `isNew`: by this very attempt. */
  | { arrival: Arrival; isNew: boolean }
  /** Nobody was found. */
  | { arrival: null }
  /** The backend says why not. */
  | { refusal: string }
  /** It could not be stored. */
  | 'failed'
  /** Nobody can say whether it was stored: ask again, and nobody is turned away for it. */
  | 'unanswered';

interface Answer {
  data: unknown;
  error: { message: string } | null;
  status: number;
}

const attemptsAt = async (eventId: string) => `door ${await currentUserId()} ${eventId} `;
/** An attempt whose end nobody has seen yet goes on under the same id, also when the app was closed over a bad line. */
const attemptAt = async (eventId: string, guest: string) => (await attemptsAt(eventId)) + guest.toLowerCase();

/** The attempt here that let somebody in and whose end nobody has seen: by their code, or another way of typing their name. */
const openAttempt = async (eventId: string, { admission_id }: Arrival) =>
  admission_id ? keptUnderId(admission_id, await attemptsAt(eventId)) : undefined;

async function attempt(
  eventId: string,
  guest: string,
  ask: (id: string) => PromiseLike<Answer>,
): Promise<DoorAnswer> {
  const name = await attemptAt(eventId, guest);
  const id = await keptId(name);
  let answer: Answer;
  try {
    answer = await ask(id);
  } catch {
    return 'unanswered';
  }
  const { data, error } = answer;
  if (error) {
    if (isTrouble(answer)) return 'unanswered';
    log.error('Door', error);
    await forgetId(name);
    const refusal = refusalText(error);
    return refusal ? { refusal } : 'failed';
  }
  const arrival = data as Arrival | null;
  if (!arrival) return { arrival };
  return { arrival, isNew: arrival.admission_id === id || !!(await openAttempt(eventId, arrival)) };
}

/** Lets guests in. The backend decides, and knows which of several doors was first. */
export const Door = {
  byTicket: (eventId: string, userId: string, ticket: string) =>
    attempt(eventId, userId, (id) =>
      backendClient.rpc('secure_check_in', {
        p_id: id,
        p_event_id: eventId,
        p_user_id: userId,
        p_ticket: ticket,
      }),
    ),

  /** By username or ticket reference. */
  byName: (eventId: string, typed: string) =>
    attempt(eventId, typed, (id) =>
      backendClient.rpc('check_in_attendee', { p_id: id, p_event_id: eventId, p_text: typed }),
    ),

  /** Undoes the check-in that the list shows. Returns how many guests are in now, or the backend's reason if it gave one. */
  async undo(
    eventId: string,
    { id, checked_in_at }: Pick<ListedGuest, 'id' | 'checked_in_at'>,
  ): Promise<{ door: number } | { refusal: string | null }> {
    const { data, error } = await twice(() =>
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
  async seen(eventId: string, guest: string, answer: DoorAnswer) {
    await forgetId(await attemptAt(eventId, guest));
    const arrival = typeof answer === 'object' && 'arrival' in answer && answer.arrival;
    const other = arrival && (await openAttempt(eventId, arrival));
    if (other) await forgetId(other);
  },
};
