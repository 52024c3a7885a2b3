import { tell } from '../../core/tell';
import { MembershipManager } from '../../data/sport/membershipManager';
import { openDoor } from '../../shell/doors';
import { whyNot } from './whyNot';

/** Its owner asks somebody into a club; they decide. */
export const inviteToClub = (club: { id: string; name: string }, ownerId: string) =>
  openDoor('choosePerson', {
    title: 'Invite a Player',
    caption: club.name,
    action: 'Invite',
    async onChoose({ id }) {
      try {
        await MembershipManager.invite(club.id, ownerId, id);
        tell('Invitation sent!', 'success');
        return true;
      } catch (error) {
        tell(whyNot(error, 'The invitation was not sent. Check your connection and try again.'), 'error');
        return false;
      }
    },
  });
