import { showToast } from '../../core/toast';
import { Waitlist } from '../../data/events/door/eventSeats';
import { showConfirm } from '../../ui/overlay/prompts';

/** Asks the organiser to open the reserved spots to new members. Returns whether they were opened. */
export async function confirmAdmitNewMembers(eventId: string) {
  const isConfirmed = await showConfirm({
    title: 'Let new members in?',
    message:
      'They share half of the free places, so that made-up accounts can’t sell you out. If you know who is waiting, open all places to everybody.',
    action: 'Let them in',
    icon: 'user-check',
  });
  if (!isConfirmed) return false;
  const isOpen = await Waitlist.welcomeNewcomers(eventId);
  if (isOpen) showToast('The waitlist is being notified now, in order.', 'success');
  else showToast('Could not let them in. Try again.', 'error');
  return isOpen;
}
