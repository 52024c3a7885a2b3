/*
 * Reads crews and invitations together and repeats the read on a new crew invitation, when
 * `ownNotices` signals a return, or when the connection comes back after a failed read.
 */
import { useEffect, useEffectEvent } from 'react';
import { outdated } from '../../data/kit/outdated';
import { useRead } from '../../data/kit/useRead';
import { ownNotices } from '../../data/notifications/ownNotices';
import { CrewManager } from '../../data/people/crewManager';
import { useBackOnline } from '../../device/useBackOnline';

/** The signed-in person's crews and invitations; a new one shows by itself. */
export function useCrews(userId: string) {
  const read = useRead(userId, async () => {
    const [crews, invites] = await Promise.all([
      CrewManager.listMyCrews(userId),
      CrewManager.listMyInvites(userId),
    ]);
    // Empty arrays are truthy, so a user without crews still gets an object; a missing list makes
    // the whole result falsy.
    return crews && invites && { crews, invites };
  });
  const readAnew = useEffectEvent(() => {
    outdated('crew');
    read.reload();
  });
  useEffect(
    () =>
      ownNotices.watch(userId, {
        onRow: ({ type }, isNew) => isNew && type === 'crew_invite' && readAnew(),
        onReturn: () => readAnew(),
      }),
    [userId],
  );
  useBackOnline(() => {
    if (read.state === 'error') read.reload();
  });
  return read;
}
