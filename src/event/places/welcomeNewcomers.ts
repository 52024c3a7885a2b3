import { tell } from '../../core/tell';
import { Waitlist } from '../../data/events/door/eventPlaces';
import { confirm } from '../../ui/overlay/ask';

/** The host, who knows whom they sent the link, opens all places to new members. */
export async function welcomeNewcomers(eventId: string) {
  const isSure = await confirm({
    title: 'Let new members in?',
    message:
      'They share half of the free places, so that made-up accounts can’t sell you out. If you know who is waiting, open all places to everybody.',
    action: 'Let them in',
    icon: 'user-check',
  });
  if (!isSure) return false;
  const isOpen = await Waitlist.welcomeNewcomers(eventId);
  if (isOpen) tell('Who waits hears of it now, the first in line first.', 'success');
  else tell('Could not let them in. Try again.', 'error');
  return isOpen;
}
