import { tell } from '../../core/tell';
import { Waitlist } from '../../data/events/door/eventPlaces';
import { renewEventNews } from '../../data/events/eventNews';
import { confirm } from '../../ui/overlay/ask';
import { mark } from '../deeds';
import { eventStore } from '../eventStore';
import { sayIfSilent } from '../reminders';

/** Stands in line for a place in one of an event's tiers, or for any (`ANY_PLACE`); null steps out of it. */
export async function wait(eventId: string, userId: string | null, line: string | null): Promise<boolean> {
  if (!userId) {
    tell('Sign in to join the waitlist', 'info');
    return false;
  }
  const isStored = await mark(eventId, userId, 'line', line, {
    write: () => (line === null ? Waitlist.leave(eventId, userId) : Waitlist.join(eventId, userId, line)),
    message: 'Could not update waitlist. Try again.',
  });
  if (!isStored) {
    // Only the answer may have got lost.
    renewEventNews(eventId, 'places');
    return false;
  }
  if (line === null) tell('Removed from waitlist', 'info');
  else {
    tell("You're on the waitlist! We'll notify you if a spot opens.", 'success');
    void sayIfSilent(userId);
  }
  return true;
}

/** What new members are told who find no place where others still do; they can wait for one. */
export const KEPT = /\bhalf of the free places\b/;

export async function offerLine(eventId: string, userId: string, line: string) {
  if (eventStore.marks(eventId).line === line) return;
  const wants = await confirm({
    title: 'Join the waitlist?',
    message:
      'New members share half of the free places, and they are taken. We tell you when one is free, or the host lets you in.',
    action: 'Join Waitlist',
    icon: 'clock',
  });
  if (wants) await wait(eventId, userId, line);
}
