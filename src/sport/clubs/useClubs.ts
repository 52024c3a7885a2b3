import { keyOf } from '../../data/kit/cacheKeys';
import { useOutdated } from '../../data/kit/useOutdated';
import { useRead } from '../../data/kit/useRead';
import { MembershipManager } from '../../data/sport/membershipManager';

/** The person's clubs, and those that wait for their answer. */
export function useClubs(userId: string) {
  const changes = useOutdated(keyOf('clubs', userId));
  return useRead(
    userId,
    async () => {
      const [memberships, invitations] = await Promise.all([
        MembershipManager.getPlayerClubs(userId),
        MembershipManager.getPendingInvitations(userId),
      ]);
      return memberships && invitations && { memberships, invitations };
    },
    String(changes),
  );
}

type Clubs = NonNullable<ReturnType<typeof useClubs>['value']>;
export type Membership = Clubs['memberships'][number];
export type Invitation = Clubs['invitations'][number];
