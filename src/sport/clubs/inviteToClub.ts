import { newId } from '../../core/text/ids';
import { showToast } from '../../core/toast';
import { MembershipManager } from '../../data/sport/membershipManager';
import { openScreen } from '../../shell/screens';
import { clubErrorText } from './clubErrorText';

/** Lets the owner invite a person, who can accept or decline. */
export function inviteToClub(club: { id: string; name: string }, ownerId: string) {
  const ids = new Map<string, string>();
  return openScreen('choosePerson', {
    title: 'Invite a Player',
    // Push notifications are limited per day, so the caption explains where players find the invitation.
    caption: `${club.name} · They answer under “Clubs” on their own page`,
    action: 'Invite',
    async onChoose({ id }) {
      const invitationId = ids.get(id) ?? newId();
      ids.set(id, invitationId);
      try {
        await MembershipManager.invite(club.id, ownerId, id, undefined, undefined, invitationId);
        showToast('Invitation sent!', 'success');
        return true;
      } catch (error) {
        showToast(
          clubErrorText(error, 'The invitation was not sent. Check your connection and try again.'),
          'error',
        );
        return false;
      }
    },
  });
}
