import { isClockWrong } from '../../core/backend/backendClient';
import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { closedReason } from '../../data/events/eventHours';
import { RSVPManager } from '../../data/events/rsvpManager';
import { readViewerStatuses } from '../../data/events/viewerStatus';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';
import { readEvent, refreshViewerStatuses } from '../eventReads';
import { eventStore, type ViewerStatus } from '../eventStore';
import { type EventPlan, showEventChangeToast } from '../showEventChangeToast';
import { type ActiveRsvpStatus, RSVP_MESSAGES } from './rsvpOptions';
import { submitRsvp } from './submitRsvp';

/** Tolerance for wrong device clocks and for the delay of the user's own request. */
const MAX_CLOCK_SKEW_MS = 60_000;

interface UnsentRsvp {
  status: ActiveRsvpStatus;
  /** Time of the tap, if sending was tried before the RSVP was queued. */
  given_at?: string;
  /** The user's previous RSVP, as known on this device. */
  was?: ViewerStatus['rsvp'];
  /** The event's title, date and location at the time of the tap. */
  plan?: EventPlan;
}

/** Returns whether a later RSVP from another device replaces the queued one. */
function isSuperseded(
  { created_at, given_at = created_at, was }: UnsentRsvp & { created_at: string },
  storedRsvp: { status: string; answered_at: string },
) {
  // If the device's clock is wrong, the times can't be compared. Compare with the RSVP known at that time
  // instead.
  if (isClockWrong() && storedRsvp.status === was) return false;
  return Date.parse(storedRsvp.answered_at) > Date.parse(given_at) + MAX_CLOCK_SKEW_MS;
}

/**
 * Queue of unsent RSVPs, one per event. Before sending, checks whether the event or the stored RSVP has
 * changed since the tap.
 */
export const rsvpOutbox = createOutbox<UnsentRsvp, boolean>({
  name: 'answer',
  // Each event has its own queue, so that one failure doesn't block the others.
  queueOf: ({ id }) => id,
  async deliver(unsentRsvp) {
    const { id, userId, status, created_at, plan = {} } = unsentRsvp;
    // Wait until a pending switch to ghost mode is stored: the RSVP would show the user's name to other
    // attendees.
    if (await pendingPrivacyChange.isPending(userId)) throw new Error(NO_CONNECTION);
    // Retry later instead of reporting an error if the event can't be read.
    const isRefetched = await readEvent(id);
    const event = eventStore.event(id);
    if (!isRefetched || !event) throw new Error(NO_CONNECTION);
    const isAttending = status !== 'not_going';
    // The event no longer accepts RSVPs.
    if (closedReason(event, new Date())) {
      if (isAttending) showEventChangeToast(plan, event);
      return true;
    }
    const storedRsvp = await RSVPManager.getAnswer(id, userId);
    // The user has changed the RSVP while the queued one was being sent.
    if (!rsvpOutbox.all().some((entry) => entry.id === id && entry.created_at === created_at)) return true;
    if (storedRsvp === undefined) throw new Error(NO_CONNECTION);
    const hasArrived = storedRsvp?.status === status;
    // The RSVP was stored, but its response was lost. Send it again to run the follow-up steps.
    if (hasArrived && !(await RSVPManager.upsert(id, userId, status))) throw new Error(NO_CONNECTION);
    if (hasArrived || (storedRsvp && isSuperseded(unsentRsvp, storedRsvp))) {
      if (hasArrived && isAttending) showEventChangeToast(plan, event);
      await refreshViewerStatuses([id], userId);
      return true;
    }
    // Include the title, as the event's page may be closed by now.
    const messages = { ...RSVP_MESSAGES.onPage, full: `${event.title} is sold out.` };
    let reason = 'refused';
    const onNoResponse = () => {
      reason = NO_CONNECTION;
    };
    if (!(await submitRsvp(event, userId, status, messages, onNoResponse))) throw new Error(reason);
    if (isAttending) showEventChangeToast(plan, event);
    return true;
  },
  async find({ id, userId, status }) {
    const [viewerStatus] = (await readViewerStatuses([id], userId)) ?? [];
    return viewerStatus && (viewerStatus.status.rsvp === status || null);
  },
  // The reason has been shown already.
  onRefused: ({ id }) => rsvpOutbox.drop(id),
});
