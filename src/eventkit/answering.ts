import { hasBroken, isClockWrong } from '../core/backend/backendClient';
import { track } from '../core/backend/usage';
import { TOLD } from '../core/hooks/useOptimistic';
import { samePerson } from '../core/store/personal';
import { tell } from '../core/tell';
import { capacityStatus } from '../data/events/capacityManager';
import { ANY_PLACE } from '../data/events/eventPlaces';
import { readStandings } from '../data/events/eventStanding';
import { RSVPManager } from '../data/events/rsvpManager';
import { whyClosed } from '../data/events/whyClosed';
import { createOutbox, NO_CONNECTION } from '../data/kit/outbox';
import type { Event, RsvpStatus, RsvpTier } from '../data/records';
import { isOffline } from '../device/connection';
import { ageRefusal } from './ageRefusal';
import { mark } from './deeds';
import { eventStore, type OwnMarks } from './eventStore';
import { isOff, offText } from './isOff';
import { readEvent, readOwnMarks } from './reads';
import { signUpFor } from './signInFor';
import { type Plan, planOf, tellChanged } from './tellChanged';
import { tellTooYoung } from './tellTooYoung';
import { tierPrice } from './tiers';
import { KEPT, offerLine } from './waitlist';

type Viewer = string | null;

/** So far a phone's clock may be off, and so late an answer of its own may arrive. */
const CLOCKS_DIFFER_MS = 60_000;

/** The page answers with one tap; the sheet goes on with the ticket, or offers another answer. */
export const ANSWER_WORDS = {
  onPage: {
    full: 'This Yolv is sold out.',
    failed: 'Could not Voru. Try again.',
    stored: { going: "You're Locked In!", maybe: 'Marked Maybe', not_going: 'Removed' },
  },
  inSheet: {
    full: 'This Yolv is sold out. You can still answer Maybe.',
    failed: 'Could not save RSVP. Try again.',
    stored: null,
  },
};

export type Answer = Exclude<RsvpStatus, 'cancelled'>;

type AnswerWords = (typeof ANSWER_WORDS)['onPage' | 'inSheet'];

function refuse(reason: string, type: 'info' | 'error' = 'error') {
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
function countTap(eventId: string) {
  taps.set(eventId, (taps.get(eventId) ?? 0) + 1);
  return lastTap(eventId);
}

/** Tells who is too young. False also when they have answered anew while their age was read. */
async function mayCome(event: Event, userId: string) {
  const isLast = lastTap(event.id);
  const tooYoung = await ageRefusal(userId, event);
  if (!isLast()) return false;
  if (tooYoung) void tellTooYoung(tooYoung);
  return !tooYoung;
}

/** Says whether the viewer is coming. Answers false when it was refused or not stored, which is told then. */
export async function answer(
  event: Event,
  userId: Viewer,
  status: Answer,
  words: AnswerWords,
  onShown?: () => void,
): Promise<boolean> {
  if (!userId) {
    signUpFor(event.id);
    return false;
  }
  const known = eventStore.event(event.id) ?? event;
  if (status !== 'not_going' && isOff(known)) return refuse(offText(known));
  const plan = planOf(known);
  const held = { id: event.id, status, was: eventStore.marks(event.id).answer, plan };
  const isLast = countTap(event.id);
  if (isOffline()) {
    heldAnswers.post(userId, held);
    tell("You're offline — we'll send your answer the moment you're back.");
    return false;
  }
  // The last word counts.
  heldAnswers.drop(event.id);
  // Whoever has tapped puts the phone away: the app may end before an answer comes.
  const letGo = heldAnswers.setAside(userId, held);
  const isSame = samePerson();
  const onUnheard = () => {
    if (!isSame() || !isLast()) return;
    heldAnswers.post(userId, held);
    tell("No reply yet — we'll keep trying until your answer gets through.");
  };
  return storeAnswer(event, userId, status, words, onUnheard, onShown).finally(() => void letGo());
}

/** `onUnheard` is called, and nothing told, when nobody knows whether it arrived. */
async function storeAnswer(
  event: Event,
  userId: string,
  status: Answer,
  words: AnswerWords,
  onUnheard: () => void,
  onShown?: () => void,
): Promise<boolean> {
  const { id } = event;
  if (status !== 'not_going' && !(await mayCome(event, userId))) return false;
  const isNew = status === 'going' && eventStore.marks(id).answer !== 'going';
  if (isNew && capacityStatus(eventStore.event(id) ?? event).isSoldOut) return refuse(words.full);
  let isKept = false;
  const stored = mark(id, userId, 'answer', status, {
    also: status === 'not_going' ? { tier: null } : undefined,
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

/** Books a place in one of an event's tiers, which says too that the viewer is going. */
export async function book(event: Event, userId: Viewer, tier: RsvpTier): Promise<boolean> {
  if (!userId) return refuse('Sign in to book a tier', 'info');
  // Nobody holds a place for somebody who can't be heard.
  if (isOffline()) return refuse("You're offline. Book when you're back.");
  const { id } = event;
  const marks = eventStore.marks(id);
  // Whoever says Maybe has no ticket yet.
  if (marks.tier === tier.id && marks.answer === 'going')
    return refuse(`Already booked: ${tier.name}`, 'info');
  const closed = whyClosed(eventStore.event(id) ?? event);
  if (closed) return refuse(closed);
  const isLast = countTap(id);
  if (!(await mayCome(event, userId))) return false;
  // The last word counts.
  const waiting = heldAnswers.all().find((one) => one.id === id);
  heldAnswers.drop(id);
  const isSame = samePerson();
  let isKept = false;
  const isBooked = await mark(id, userId, 'answer', 'going', {
    also: { tier: tier.id },
    async write() {
      const isStored = await RSVPManager.book(id, userId, tier.id).catch((error: Error) => {
        isKept = KEPT.test(error.message);
        throw /\bfull\b/.test(error.message) ? new Error(`${tier.name} is sold out.`) : error;
      });
      if (!isStored) throw new Error('Could not book tier. Try again.');
      return true;
    },
  });
  if (!isBooked) {
    // They are going all the same, as they were told.
    if (waiting?.status === 'going' && isSame() && isLast())
      heldAnswers.post(userId, { id, status: 'going', was: waiting.was, plan: waiting.plan });
    if (isKept) void offerLine(id, userId, tier.id);
    return false;
  }
  track('rsvp', { eventId: id, status: 'going' });
  tell(`${tier.name} booked! ${tierPrice(tier)}`, 'success');
  return true;
}

interface Held {
  status: Answer;
  /** What the viewer knew as their answer before. */
  was?: OwnMarks['answer'];
  /** The event as it was then. */
  plan?: Plan;
}

/** Whether another device has answered since: that is the later word, and its ticket holds. */
function isOvertaken(
  { created_at, was }: Held & { created_at: string },
  stored: { status: string; answered_at: string },
) {
  // On a slow phone all seems later, also what was known when it was answered there.
  if (isClockWrong() && stored.status === was) return false;
  return Date.parse(stored.answered_at) > Date.parse(created_at) + CLOCKS_DIFFER_MS;
}

/**
 * Answers that have not got through yet, one an event, under its id. They are sent as if they were given then, with all
 * that has changed since.
 */
export const heldAnswers = createOutbox<Held, boolean>({
  name: 'answer',
  // An event whose answers are not stored for long holds up no other.
  line: ({ id }) => id,
  async deliver(held) {
    const { id, userId, status, created_at, plan = {} } = held;
    // What was promised for later is not told to have failed now.
    const isRead = await readEvent(id);
    const event = eventStore.event(id);
    if (!isRead || !event) throw new Error(NO_CONNECTION);
    const comes = status !== 'not_going';
    // Nobody waits for an answer any more.
    if (whyClosed(event)) {
      if (comes) tellChanged(plan, event);
      return true;
    }
    const stored = await RSVPManager.getAnswer(id, userId);
    // Answered anew here, while this one was on its way.
    if (!heldAnswers.all().some((one) => one.id === id && one.created_at === created_at)) return true;
    if (stored === undefined) throw new Error(NO_CONNECTION);
    const hasArrived = stored?.status === status;
    // Only its reply had not: there is nothing to tell, and what follows from it is done now.
    if (hasArrived && !(await RSVPManager.upsert(id, userId, status))) throw new Error(NO_CONNECTION);
    if (hasArrived || (stored && isOvertaken(held, stored))) {
      if (hasArrived && comes) tellChanged(plan, event);
      await readOwnMarks([id], userId);
      return true;
    }
    // Its page may be long gone from the screen.
    const words = { ...ANSWER_WORDS.onPage, full: `${event.title} is sold out.` };
    let reason = 'refused';
    const onUnheard = () => {
      reason = NO_CONNECTION;
    };
    if (!(await storeAnswer(event, userId, status, words, onUnheard))) throw new Error(reason);
    if (comes) tellChanged(plan, event);
    return true;
  },
  async find({ id, userId, status }) {
    const [standing] = (await readStandings([id], userId)) ?? [];
    return standing && (standing.marks.answer === status || null);
  },
  // It was told why.
  onRefused: ({ id }) => heldAnswers.drop(id),
});
