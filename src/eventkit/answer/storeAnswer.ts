import { hasBroken } from '../../core/backend/backendClient';
import { track } from '../../core/backend/usage';
import { TOLD } from '../../core/hooks/useOptimistic';
import { tell } from '../../core/tell';
import { capacityStatus } from '../../data/events/door/capacityManager';
import { ANY_PLACE } from '../../data/events/door/eventPlaces';
import { RSVPManager } from '../../data/events/rsvpManager';
import type { Event } from '../../data/records';
import { mark } from '../deeds';
import { eventStore } from '../eventStore';
import { ageRefusal } from './ageRefusal';
import type { Answer, AnswerWords } from './answers';
import { tellTooYoung } from './tellTooYoung';
import { KEPT, offerLine } from './waitlist';

export function refuse(reason: string, type: 'info' | 'error' = 'error') {
  tell(reason, type);
  return false;
}

/** How often an event was answered here: the last tap counts. */
const taps = new Map<string, number>();
/** The answered function says whether no other has followed. */
function lastTap(eventId: string) {
  const tap = taps.get(eventId);
  return () => taps.get(eventId) === tap;
}
export function countTap(eventId: string) {
  taps.set(eventId, (taps.get(eventId) ?? 0) + 1);
  return lastTap(eventId);
}

/** Tells who is too young. False also when they have answered anew while their age was read. */
export async function mayCome(event: Event, userId: string) {
  const isLast = lastTap(event.id);
  const tooYoung = await ageRefusal(userId, event);
  if (!isLast()) return false;
  if (tooYoung) void tellTooYoung(tooYoung);
  return !tooYoung;
}

/** `onUnheard` is called, and nothing told, when nobody knows whether it arrived. */
export async function storeAnswer(
  event: Event,
  userId: string,
  status: Answer,
  words: AnswerWords,
  onUnheard: () => void,
  onShown?: () => void,
): Promise<boolean> {
  const { id } = event;
  if (status !== 'not_going' && !(await mayCome(event, userId))) return false;
  const before = eventStore.marks(id).answer;
  const isNew = status === 'going' && before !== 'going';
  if (isNew && capacityStatus(eventStore.event(id) ?? event).isSoldOut) return refuse(words.full);
  let isKept = false;
  const stored = mark(id, userId, 'answer', status, {
    // Who has said so before may have set a reminder since, which stays.
    also:
      status === 'not_going'
        ? { tier: null, line: null, ...(before !== status && { hasReminder: false }) }
        : undefined,
    async write() {
      const since = Date.now();
      const isStored = await RSVPManager.upsert(id, userId, status).catch((error: Error) => {
        isKept = KEPT.test(error.message);
        // Somebody else may have taken the last place.
        throw /\bfull\b/.test(error.message) ? new Error(words.full) : error;
      });
      if (isStored) return true;
      if (!hasBroken(since)) throw new Error(words.failed);
      onUnheard();
      throw new Error(TOLD);
    },
  });
  if (isNew) onShown?.();
  if (!(await stored)) {
    if (isKept) void offerLine(id, userId, ANY_PLACE);
    return false;
  }
  if (status !== 'not_going') track('rsvp', { eventId: id, status });
  if (words.stored && eventStore.marks(id).answer === status) tell(words.stored[status], 'success');
  return true;
}
