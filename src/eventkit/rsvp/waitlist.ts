import { showToast } from '../../core/toast';
import { Waitlist } from '../../data/events/door/eventSeats';
import { refetchEventListeners } from '../../data/events/eventBroadcasts';
import { showConfirm } from '../../ui/overlay/prompts';
import { saveViewerState } from '../eventActions';
import { eventStore } from '../eventStore';
import { warnIfPushDisabled } from '../reminders';

/** Joins the waitlist of a tier or of the whole event (`ANY_TIER`). Null leaves the waitlist. */
export async function setWaitlistEntry(
  eventId: string,
  userId: string | null,
  waitlistKey: string | null,
): Promise<boolean> {
  if (!userId) {
    showToast('Sign in to join the waitlist', 'info');
    return false;
  }
  const isStored = await saveViewerState(eventId, userId, 'line', waitlistKey, {
    write: () =>
      waitlistKey === null ? Waitlist.leave(eventId, userId) : Waitlist.join(eventId, userId, waitlistKey),
    message: 'Could not update waitlist. Try again.',
  });
  if (!isStored) {
    // The request may have arrived although its response was lost, so refetch.
    refetchEventListeners(eventId, 'places');
    return false;
  }
  if (waitlistKey === null) showToast('Removed from waitlist', 'info');
  else {
    showToast("You're on the waitlist! We'll notify you if a spot opens.", 'success');
    void warnIfPushDisabled(userId);
  }
  return true;
}

/**
 * Matches the refusal that new members get when the remaining spots are reserved for others. They can join
 * the waitlist instead.
 */
export const RESERVED_SPOTS_PATTERN = /\bhalf of the free places\b/;

export async function offerWaitlist(eventId: string, userId: string, waitlistKey: string) {
  if (eventStore.viewerStatus(eventId).line === waitlistKey) return;
  const isConfirmed = await showConfirm({
    title: 'Join the waitlist?',
    message:
      'New members share half of the free places, and they are taken. We tell you when one is free, or the host lets you in.',
    action: 'Join Waitlist',
    icon: 'clock',
  });
  if (isConfirmed) await setWaitlistEntry(eventId, userId, waitlistKey);
}
