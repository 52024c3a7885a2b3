import { hasFailedSince } from '../../core/backend/backendClient';
import { track } from '../../core/backend/usage';
import { ALREADY_REPORTED } from '../../core/hooks/useOptimisticWrite';
import { showToast } from '../../core/toast';
import { capacityStatusOf } from '../../data/events/door/capacityManager';
import { ANY_TIER } from '../../data/events/door/eventSeats';
import { RSVPManager } from '../../data/events/rsvpManager';
import type { Event } from '../../data/records';
import { saveViewerState } from '../eventActions';
import { eventStore } from '../eventStore';
import { showAgeLimitPrompt } from './ageLimitPrompts';
import { getAgeRefusal } from './getAgeRefusal';
import type { ActiveRsvpStatus, RsvpMessages } from './rsvpOptions';
import { offerWaitlist, RESERVED_SPOTS_PATTERN } from './waitlist';

export function rejectWithToast(reason: string, type: 'info' | 'error' = 'error') {
  showToast(reason, type);
  return false;
}

/** Number of RSVP taps by event. Only the last tap counts. */
const tapCounts = new Map<string, number>();
/** Returns a function that checks whether this tap is still the latest one. */
function createLatestTapCheck(eventId: string) {
  const tap = tapCounts.get(eventId);
  return () => tapCounts.get(eventId) === tap;
}
export function recordRsvpTap(eventId: string) {
  tapCounts.set(eventId, (tapCounts.get(eventId) ?? 0) + 1);
  return createLatestTapCheck(eventId);
}

/**
 * Returns whether the user may attend, and explains the age limit if not. Also returns false if another tap
 * followed during the check.
 */
export async function checkCanAttend(event: Event, userId: string) {
  const isLatestTap = createLatestTapCheck(event.id);
  const ageRefusal = await getAgeRefusal(userId, event);
  if (!isLatestTap()) return false;
  if (ageRefusal) void showAgeLimitPrompt(ageRefusal);
  return !ageRefusal;
}

/**
 * Sends an RSVP. Calls `onNoResponse` instead of showing an error if it is unknown whether the request
 * arrived.
 */
export async function submitRsvp(
  event: Event,
  userId: string,
  status: ActiveRsvpStatus,
  messages: RsvpMessages,
  onNoResponse: () => void,
  onToastShown?: () => void,
): Promise<boolean> {
  const { id } = event;
  if (status !== 'not_going' && !(await checkCanAttend(event, userId))) return false;
  const before = eventStore.viewerStatus(id).rsvp;
  const isNew = status === 'going' && before !== 'going';
  if (isNew && capacityStatusOf(eventStore.event(id) ?? event).isSoldOut)
    return rejectWithToast(messages.full);
  let hasReservedSpots = false;
  const saving = saveViewerState(id, userId, 'rsvp', status, {
    // Keep the reminder if the user had already declined: it may have been set since.
    otherFields:
      status === 'not_going'
        ? { tier: null, line: null, ...(before !== status && { hasReminder: false }) }
        : undefined,
    async write() {
      const startedAt = Date.now();
      const isStored = await RSVPManager.upsert(id, userId, status).catch((error: Error) => {
        hasReservedSpots = RESERVED_SPOTS_PATTERN.test(error.message);
        // The last spot may have just been taken.
        throw /\bfull\b/.test(error.message) ? new Error(messages.full) : error;
      });
      if (isStored) return true;
      if (!hasFailedSince(startedAt)) throw new Error(messages.failed);
      onNoResponse();
      throw new Error(ALREADY_REPORTED);
    },
  });
  if (isNew) onToastShown?.();
  if (!(await saving)) {
    if (hasReservedSpots) void offerWaitlist(id, userId, ANY_TIER);
    return false;
  }
  if (status !== 'not_going') track('rsvp', { eventId: id, status });
  if (messages.stored && eventStore.viewerStatus(id).rsvp === status)
    showToast(messages.stored[status], 'success');
  return true;
}
