import { hasFailedSince } from '../../core/backend/backendClient';
import { track } from '../../core/backend/usage';
import { throwUnconfirmed } from '../../core/hooks/useOptimisticWrite';
import type { FormatMoney } from '../../core/money/currency';
import { createSessionGuard } from '../../core/store/userSession';
import { showToast } from '../../core/toast';
import { closedReason } from '../../data/events/eventHours';
import { RSVPManager } from '../../data/events/rsvpManager';
import type { Event, RsvpTier } from '../../data/records';
import { isOffline } from '../../device/network/connection';
import { saveViewerState } from '../eventActions';
import { isEventUnavailable, unavailableText } from '../eventAvailability';
import { eventStore } from '../eventStore';
import { eventPlanOf } from '../showEventChangeToast';
import { openSignUpForEvent } from '../signInForEvent';
import { tierPriceText } from '../tiers';
import type { ActiveRsvpStatus, RsvpMessages } from './rsvpOptions';
import { rsvpOutbox } from './rsvpOutbox';
import { checkCanAttend, recordRsvpTap, rejectWithToast, submitRsvp } from './submitRsvp';
import { offerWaitlist, RESERVED_SPOTS_PATTERN, setWaitlistEntry } from './waitlist';

type ViewerId = string | null;

/** Stores the user's RSVP. Returns false and shows a toast if it was refused or not stored. */
export async function saveRsvp(
  event: Event,
  userId: ViewerId,
  status: ActiveRsvpStatus,
  messages: RsvpMessages,
  onToastShown?: () => void,
): Promise<boolean> {
  if (!userId) {
    openSignUpForEvent(event.id);
    return false;
  }
  const current = eventStore.event(event.id) ?? event;
  if (status !== 'not_going' && isEventUnavailable(current)) return rejectWithToast(unavailableText(current));
  const plan = eventPlanOf(current);
  const given_at = new Date().toISOString();
  const unsentRsvp = { id: event.id, status, given_at, was: eventStore.viewerStatus(event.id).rsvp, plan };
  const isLatestTap = recordRsvpTap(event.id);
  // The new RSVP replaces a queued one.
  rsvpOutbox.drop(event.id);
  const { line: waitlistKey } = eventStore.viewerStatus(event.id);
  // The user had declined before joining the waitlist, so declining again only leaves the waitlist.
  if (status === 'not_going' && unsentRsvp.was === status && waitlistKey !== null)
    return setWaitlistEntry(event.id, userId, null);
  if (isOffline()) {
    rsvpOutbox.post(userId, unsentRsvp);
    showToast("You're offline — we'll send your answer the moment you're back.");
    return false;
  }
  // Save the RSVP first: the app may be closed before the response arrives.
  const clearSaved = rsvpOutbox.setAside(userId, unsentRsvp);
  const isSameSession = createSessionGuard();
  const onNoResponse = () => {
    if (!isSameSession() || !isLatestTap()) return;
    rsvpOutbox.post(userId, unsentRsvp);
    showToast("No reply yet — we'll keep trying until your answer gets through.");
  };
  return submitRsvp(event, userId, status, messages, onNoResponse, onToastShown).finally(
    () => void clearSaved(),
  );
}

/** Books a spot in a ticket tier, which also sets the RSVP to "going". */
export async function bookTier(
  event: Event,
  userId: ViewerId,
  tier: RsvpTier,
  money: FormatMoney,
): Promise<boolean> {
  if (!userId) return rejectWithToast('Sign in to book a tier', 'info');
  // Bookings aren't queued offline, as spots can't be reserved.
  if (isOffline()) return rejectWithToast("You're offline. Book when you're back.");
  const { id } = event;
  const storedStatus = eventStore.viewerStatus(id);
  // With "maybe", the tier isn't booked yet.
  if (storedStatus.tier === tier.id && storedStatus.rsvp === 'going')
    return rejectWithToast(`Already booked: ${tier.name}`, 'info');
  const closedText = closedReason(eventStore.event(id) ?? event, new Date());
  if (closedText) return rejectWithToast(closedText);
  const isLatestTap = recordRsvpTap(id);
  if (!(await checkCanAttend(event, userId))) return false;
  // The booking replaces a queued RSVP.
  const queuedRsvp = rsvpOutbox.all().find((entry) => entry.id === id);
  rsvpOutbox.drop(id);
  const isSameSession = createSessionGuard();
  let hasReservedSpots = false;
  const isBooked = await saveViewerState(id, userId, 'rsvp', 'going', {
    otherFields: { tier: tier.id },
    isContested: true,
    async write() {
      const startedAt = Date.now();
      const isStored = await RSVPManager.book(id, userId, tier.id).catch((error: Error) => {
        hasReservedSpots = RESERVED_SPOTS_PATTERN.test(error.message);
        throw /\bfull\b/.test(error.message) ? new Error(`${tier.name} is sold out.`) : error;
      });
      if (isStored) return true;
      if (!hasFailedSince(startedAt)) throw new Error('Could not book tier. Try again.');
      return throwUnconfirmed(`${tier.name} may not be booked yet`);
    },
  });
  if (!isBooked) {
    // The booking failed, but the queued "going" is still valid.
    if (queuedRsvp?.status === 'going' && isSameSession() && isLatestTap())
      rsvpOutbox.post(userId, { id, status: 'going', was: queuedRsvp.was, plan: queuedRsvp.plan });
    if (hasReservedSpots) void offerWaitlist(id, userId, tier.id);
    return false;
  }
  track('rsvp', { eventId: id, status: 'going' });
  showToast(`${tier.name} booked! ${tierPriceText(tier, money)}`, 'success');
  return true;
}
