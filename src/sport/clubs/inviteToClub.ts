import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { MembershipManager } from '../../data/sport/membershipManager';
import { openDoor } from '../../shell/doors';
import { whyNot } from './whyNot';

/** Its owner asks somebody into a club; they decide. */
export function inviteToClub(club: { id: string; name: string }, ownerId: string) {
  const ids = new Map<string, string>();
  return openDoor('choosePerson', {
    title: 'Invite a Player',
    // On some days more are asked than are rung.
    caption: `${club.name} · They answer under “Clubs” on their own page`,
    action: 'Invite',
    async onChoose({ id }) {
      const invitationId = ids.get(id) ?? newId();
      ids.set(id, invitationId);
      try {
        await MembershipManager.invite(club.id, ownerId, id, undefined, undefined, invitationId);
        tell('Invitation sent!', 'success');
        return true;
      } catch (error) {
        tell(whyNot(error, 'The invitation was not sent. Check your connection and try again.'), 'error');
        return false;
      }
    },
  });
}
