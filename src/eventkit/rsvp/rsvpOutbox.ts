import { isClockWrong } from '../../core/backend/backendClient';
import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { closedReason } from '../../data/events/eventHours';
import { RSVPManager } from '../../data/events/rsvpManager';
import { readViewerStatuses } from '../../data/events/viewerStatus';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';
import { readEvent, readViewerEventStates } from '../eventReads';
import { eventStore, type ViewerEventState } from '../eventStore';
import { type EventPlan, showEventChangeToast } from '../showEventChangeToast';
import { type ActiveRsvpStatus, RSVP_MESSAGES } from './rsvpOptions';
import { submitRsvp } from './submitRsvp';

/** So far a phone's clock may be off, and so late an answer of its own may arrive. */
const MAX_CLOCK_SKEW_MS = 60_000;

interface UnsentRsvp {
  status: ActiveRsvpStatus;
  /** When it was given, where it was on its way before it waited here. */
  given_at?: string;
  /** What the viewer knew as their answer before. */
  was?: ViewerEventState['answer'];
  /** The event as it was then. */
  plan?: EventPlan;
}

/** Whether another device has answered since: that is the later word, and its ticket holds. */
function isSuperseded(
  { created_at, given_at = created_at, was }: UnsentRsvp & { created_at: string },
  storedRsvp: { status: string; answered_at: string },
) {
  // On a slow phone all seems later, also what was known when it was answered there.
  if (isClockWrong() && storedRsvp.status === was) return false;
  return Date.parse(storedRsvp.answered_at) > Date.parse(given_at) + MAX_CLOCK_SKEW_MS;
}

/**
 * Answers that have not got through yet, one an event, under its id. They are sent as if they were given then, with all
 * that has changed since.
 */
export const rsvpOutbox = createOutbox<UnsentRsvp, boolean>({
  name: 'answer',
  // An event whose answers are not stored for long holds up no other.
  queueOf: ({ id }) => id,
  async deliver(unsentRsvp) {
    const { id, userId, status, created_at, plan = {} } = unsentRsvp;
    // It would name them among the guests, in front of the word that hides them.
    if (await pendingPrivacyChange.isPending(userId)) throw new Error(NO_CONNECTION);
    // What was promised for later is not told to have failed now.
    const isRead = await readEvent(id);
    const event = eventStore.event(id);
    if (!isRead || !event) throw new Error(NO_CONNECTION);
    const comes = status !== 'not_going';
    // Nobody waits for an answer any more.
    if (closedReason(event, new Date())) {
      if (comes) showEventChangeToast(plan, event);
      return true;
    }
    const storedRsvp = await RSVPManager.getAnswer(id, userId);
    // Answered anew here, while this one was on its way.
    if (!rsvpOutbox.all().some((entry) => entry.id === id && entry.created_at === created_at)) return true;
    if (storedRsvp === undefined) throw new Error(NO_CONNECTION);
    const hasArrived = storedRsvp?.status === status;
    // Only its reply had not: there is nothing to tell, and what follows from it is done now.
    if (hasArrived && !(await RSVPManager.upsert(id, userId, status))) throw new Error(NO_CONNECTION);
    if (hasArrived || (storedRsvp && isSuperseded(unsentRsvp, storedRsvp))) {
      if (hasArrived && comes) showEventChangeToast(plan, event);
      await readViewerEventStates([id], userId);
      return true;
    }
    // Its page may be long gone from the screen.
    const messages = { ...RSVP_MESSAGES.onPage, full: `${event.title} is sold out.` };
    let reason = 'refused';
    const onUnheard = () => {
      reason = NO_CONNECTION;
    };
    if (!(await submitRsvp(event, userId, status, messages, onUnheard))) throw new Error(reason);
    if (comes) showEventChangeToast(plan, event);
    return true;
  },
  async find({ id, userId, status }) {
    const [viewerStatus] = (await readViewerStatuses([id], userId)) ?? [];
    return viewerStatus && (viewerStatus.marks.answer === status || null);
  },
  // It was told why.
  onRefused: ({ id }) => rsvpOutbox.drop(id),
});
