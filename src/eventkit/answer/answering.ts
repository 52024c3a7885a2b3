import { hasBroken } from '../../core/backend/backendClient';
import { track } from '../../core/backend/usage';
import { raiseUnsure } from '../../core/hooks/useOptimistic';
import type { Money } from '../../core/money/currency';
import { samePerson } from '../../core/store/personal';
import { tell } from '../../core/tell';
import { whyClosed } from '../../data/events/eventHours';
import { RSVPManager } from '../../data/events/rsvpManager';
import type { Event, RsvpTier } from '../../data/records';
import { isOffline } from '../../device/network/connection';
import { mark } from '../deeds';
import { eventStore } from '../eventStore';
import { isOff, offText } from '../isOff';
import { signUpFor } from '../signInFor';
import { planOf } from '../tellChanged';
import { tierPrice } from '../tiers';
import type { Answer, AnswerWords } from './answers';
import { heldAnswers } from './heldAnswers';
import { countTap, mayCome, refuse, storeAnswer } from './storeAnswer';
import { KEPT, offerLine, wait } from './waitlist';

type Viewer = string | null;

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
  const given_at = new Date().toISOString();
  const held = { id: event.id, status, given_at, was: eventStore.marks(event.id).answer, plan };
  const isLast = countTap(event.id);
  // The last word counts.
  heldAnswers.drop(event.id);
  const { line } = eventStore.marks(event.id);
  // They had said so before they joined it: the same answer again is none.
  if (status === 'not_going' && held.was === status && line !== null) return wait(event.id, userId, null);
  if (isOffline()) {
    heldAnswers.post(userId, held);
    tell("You're offline — we'll send your answer the moment you're back.");
    return false;
  }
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

/** Books a place in one of an event's tiers, which says too that the viewer is going. */
export async function book(event: Event, userId: Viewer, tier: RsvpTier, money: Money): Promise<boolean> {
  if (!userId) return refuse('Sign in to book a tier', 'info');
  // Nobody holds a place for somebody who can't be heard.
  if (isOffline()) return refuse("You're offline. Book when you're back.");
  const { id } = event;
  const marks = eventStore.marks(id);
  // Whoever says Maybe has no ticket yet.
  if (marks.tier === tier.id && marks.answer === 'going')
    return refuse(`Already booked: ${tier.name}`, 'info');
  const closed = whyClosed(eventStore.event(id) ?? event, new Date());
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
    isContested: true,
    async write() {
      const since = Date.now();
      const isStored = await RSVPManager.book(id, userId, tier.id).catch((error: Error) => {
        isKept = KEPT.test(error.message);
        throw /\bfull\b/.test(error.message) ? new Error(`${tier.name} is sold out.`) : error;
      });
      if (isStored) return true;
      if (!hasBroken(since)) throw new Error('Could not book tier. Try again.');
      return raiseUnsure(`${tier.name} may not be booked yet`);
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
  tell(`${tier.name} booked! ${tierPrice(tier, money)}`, 'success');
  return true;
}
