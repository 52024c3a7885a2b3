import { useEffect, useEffectEvent } from 'react';
import { invalidate } from '../../data/kit/invalidate';
import { useRead } from '../../data/kit/useRead';
import { CrewManager } from '../../data/people/crewManager';

/** The user's crews and invitations, updated live. */
export function useCrewsAndInvites(userId: string) {
  const read = useRead(userId, async () => {
    const [crews, invites] = await Promise.all([
      CrewManager.listMyCrews(userId),
      CrewManager.listMyInvites(userId),
    ]);
    return crews && invites && { crews, invites };
  });
  const refetch = useEffectEvent(() => {
    invalidate('crew');
    read.reload();
  });
  const refetchIfListed = useEffectEvent((id: string) => {
    const { crews = [], invites = [] } = read.value ?? {};
    if ([...crews.map((crew) => crew._membershipId), ...invites.map((invite) => invite.id)].includes(id))
      refetch();
  });
  useEffect(
    () =>
      CrewManager.watchMemberships(
        userId,
        () => refetch(),
        (id) => refetchIfListed(id),
      ),
    [userId],
  );
  return read;
}
