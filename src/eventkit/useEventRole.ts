import { useEffect, useEffectEvent, useState } from 'react';
import { useRowFeed } from '../core/backend/useRowFeed';
import { useLatest } from '../core/hooks/useLatest';
import { tell } from '../core/tell';
import { type EventRights, type EventRole, EventRoles, rightsOf } from '../data/events/eventRoles';
import { ownRowFeeds } from '../data/kit/ownRowFeeds';
import { useBackOnline } from '../device/network/useBackOnline';

export { invalidateEventRoleCache } from '../data/events/eventRoles';

type Id = string | null | undefined;

/** Who was told that they left which team: an event's page and the door's panel over it both hear of it. */
const toldOff = new Set<string>();

/** What the viewer may do on an event, also when the organiser changes it meanwhile. `reload` is for whoever pulls the page. */
export function useEventRole(
  eventId: Id,
  userId: Id,
  organiserId: Id,
): EventRights & { reload: () => Promise<void> } {
  const isOrganiser = !!userId && userId === organiserId;
  const pair = eventId && userId && !isOrganiser ? { eventId, userId } : null;
  const key = pair && `${pair.eventId}:${pair.userId}`;
  const [held, setHeld] = useState<{ key: string; role?: EventRole | null } | null>(null);
  const start = useLatest();

  const reload = async () => {
    if (!pair || !key) return;
    const isLatest = start();
    const role = await EventRoles.read(pair.eventId, pair.userId);
    if (!isLatest()) return;
    // What they worked with goes from the screen, half a sentence in it or not.
    if (role) toldOff.delete(key);
    if (role === null && held?.key === key && held.role && !toldOff.has(key)) {
      toldOff.add(key);
      tell('You are no longer on the team of this Yolv.');
    }
    // After a failed read the role known before still holds.
    setHeld((now) => (role === undefined && now?.key === key ? now : { key, role }));
  };
  const read = useEffectEvent(reload);
  const begin = useEffectEvent(() => {
    const role = pair && EventRoles.known(pair.eventId, pair.userId);
    if (key && role !== null && role !== undefined) setHeld({ key, role });
    void read();
  });
  useEffect(() => {
    if (key) begin();
  }, [key]);

  useRowFeed(key && `event_roles:${key}`, ownRowFeeds('event_roles', userId ?? null), {
    reload: () => void read(),
    resubscribe: true,
    missesNothing: true, // "open its page, I'm just adding you"
  });

  // Whoever works at the door is not left without it for a read that failed, nor where a crowd's network carries no live feed.
  useBackOnline(() => {
    if (held) void read();
  });

  const isKnown = held !== null && held.key === key;
  return {
    ...rightsOf({ role: isKnown ? held.role : null, isOrganiser, loading: !!key && !isKnown }),
    reload,
  };
}
