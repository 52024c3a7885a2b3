import { queryKey } from '../../data/kit/cacheKeys';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { useRead } from '../../data/kit/useRead';
import { MembershipManager } from '../../data/sport/membershipManager';

/** Returns the user's clubs and pending invitations. */
export function useOwnClubs(userId: string) {
  const changes = useCacheRevision(queryKey('clubs', userId));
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

type OwnClubs = NonNullable<ReturnType<typeof useOwnClubs>['value']>;
export type ClubMembership = OwnClubs['memberships'][number];
export type ClubInvitation = OwnClubs['invitations'][number];
