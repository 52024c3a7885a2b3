import { useEffect, useEffectEvent, useState } from 'react';
import { useRowChanges } from '../core/backend/useRowChanges';
import { useLatest } from '../core/hooks/useLatest';
import { showToast } from '../core/toast';
import { type EventRights, type EventRole, EventRoles, rightsOf } from '../data/events/eventRoles';
import { ownRowSubscriptions } from '../data/kit/ownRowFeeds';
import { useWhenOnline } from '../device/network/useWhenOnline';

export { invalidateEventRoleCache } from '../data/events/eventRoles';

type OptionalId = string | null | undefined;

/** Roles whose removal has been announced, since two open screens may use the hook for the same event. */
const announcedRemovals = new Set<string>();

/** Returns the viewer's rights for an event and updates them live. `reload` is for pull-to-refresh. */
export function useEventRole(
  eventId: OptionalId,
  userId: OptionalId,
  organiserId: OptionalId,
): EventRights & { reload: () => Promise<void> } {
  const isOrganiser = !!userId && userId === organiserId;
  const pair = eventId && userId && !isOrganiser ? { eventId, userId } : null;
  const key = pair && `${pair.eventId}:${pair.userId}`;
  const [knownRole, setKnownRole] = useState<{ key: string; role?: EventRole | null } | null>(null);
  const start = useLatest();

  const reload = async () => {
    if (!pair || !key) return;
    const isLatest = start();
    const role = await EventRoles.read(pair.eventId, pair.userId);
    if (!isLatest()) return;
    // The tools disappear, possibly while they are in use, so explain why.
    if (role) announcedRemovals.delete(key);
    if (role === null && knownRole?.key === key && knownRole.role && !announcedRemovals.has(key)) {
      announcedRemovals.add(key);
      showToast('You are no longer on the team of this Yolv.');
    }
    // Keep the known role if the request fails.
    setKnownRole((now) => (role === undefined && now?.key === key ? now : { key, role }));
  };
  const read = useEffectEvent(reload);
  const initialize = useEffectEvent(() => {
    const role = pair && EventRoles.getCached(pair.eventId, pair.userId);
    if (key && role !== null && role !== undefined) setKnownRole({ key, role });
    void read();
  });
  useEffect(() => {
    if (key) initialize();
  }, [key]);

  useRowChanges(key && `event_roles:${key}`, ownRowSubscriptions('event_roles', userId ?? null), {
    reload: () => void read(),
    resubscribe: true,
    isStrict: true, // the user may be waiting on this page to be added to the team.
  });

  // Retry when the device is back online: staff at the door must not lose their tools because of a failed
  // request.
  useWhenOnline(() => {
    if (knownRole) void read();
  });

  const isCurrentKey = knownRole !== null && knownRole.key === key;
  return {
    ...rightsOf({ role: isCurrentKey ? knownRole.role : null, isOrganiser, loading: !!key && !isCurrentKey }),
    reload,
  };
}
