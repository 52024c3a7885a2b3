import { useEffect, useEffectEvent, useState } from 'react';
import { useRowChanges } from '../core/backend/useRowChanges';
import { useLatest } from '../core/hooks/useLatest';
import { showToast } from '../core/toast';
import { type EventRights, type EventRole, EventRoles, rightsOf } from '../data/events/eventRoles';
import { ownRowFeeds } from '../data/kit/ownRowFeeds';
import { useWhenOnline } from '../device/network/useWhenOnline';

export { invalidateEventRoleCache } from '../data/events/eventRoles';

type OptionalId = string | null | undefined;

/** Who was told that they left which team: an event's page and the door's panel over it both hear of it. */
const announcedRemovals = new Set<string>();

/** What the viewer may do on an event, also when the organiser changes it meanwhile. `reload` is for whoever pulls the page. */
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
    // What they worked with goes from the screen, half a sentence in it or not.
    if (role) announcedRemovals.delete(key);
    if (role === null && knownRole?.key === key && knownRole.role && !announcedRemovals.has(key)) {
      announcedRemovals.add(key);
      showToast('You are no longer on the team of this Yolv.');
    }
    // After a failed read the role known before still holds.
    setKnownRole((now) => (role === undefined && now?.key === key ? now : { key, role }));
  };
  const read = useEffectEvent(reload);
  const initialize = useEffectEvent(() => {
    const role = pair && EventRoles.known(pair.eventId, pair.userId);
    if (key && role !== null && role !== undefined) setKnownRole({ key, role });
    void read();
  });
  useEffect(() => {
    if (key) initialize();
  }, [key]);

  useRowChanges(key && `event_roles:${key}`, ownRowFeeds('event_roles', userId ?? null), {
    reload: () => void read(),
    resubscribe: true,
    isStrict: true, // "open its page, I'm just adding you"
  });

  // Whoever works at the door is not left without it for a read that failed, nor where a crowd's network carries no live feed.
  useWhenOnline(() => {
    if (knownRole) void read();
  });

  const isKnown = knownRole !== null && knownRole.key === key;
  return {
    ...rightsOf({ role: isKnown ? knownRole.role : null, isOrganiser, loading: !!key && !isKnown }),
    reload,
  };
}
