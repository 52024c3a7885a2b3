import { isClockWrong } from '../../core/backend/backendClient';
import { hiding } from '../../core/store/hiding';
import { whyClosed } from '../../data/events/eventHours';
import { readStandings } from '../../data/events/eventStanding';
import { RSVPManager } from '../../data/events/rsvpManager';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';
import { eventStore, type OwnMarks } from '../eventStore';
import { readEvent, readOwnMarks } from '../reads';
import { type Plan, tellChanged } from '../tellChanged';
import { ANSWER_WORDS, type Answer } from './answers';
import { storeAnswer } from './storeAnswer';

/** So far a phone's clock may be off, and so late an answer of its own may arrive. */
const CLOCKS_DIFFER_MS = 60_000;

interface Held {
  status: Answer;
  /** When it was given, where it was on its way before it waited here. */
  given_at?: string;
  /** What the viewer knew as their answer before. */
  was?: OwnMarks['answer'];
  /** The event as it was then. */
  plan?: Plan;
}

/** Whether another device has answered since: that is the later word, and its ticket holds. */
function isOvertaken(
  { created_at, given_at = created_at, was }: Held & { created_at: string },
  stored: { status: string; answered_at: string },
) {
  // On a slow phone all seems later, also what was known when it was answered there.
  if (isClockWrong() && stored.status === was) return false;
  return Date.parse(stored.answered_at) > Date.parse(given_at) + CLOCKS_DIFFER_MS;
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
    // It would name them among the guests, in front of the word that hides them.
    if (await hiding.isDue(userId)) throw new Error(NO_CONNECTION);
    // What was promised for later is not told to have failed now.
    const isRead = await readEvent(id);
    const event = eventStore.event(id);
    if (!isRead || !event) throw new Error(NO_CONNECTION);
    const comes = status !== 'not_going';
    // Nobody waits for an answer any more.
    if (whyClosed(event, new Date())) {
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
