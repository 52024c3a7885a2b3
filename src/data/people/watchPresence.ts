import { watchRowChanges } from '../../core/backend/useRowChanges';
import { invalidate } from '../kit/invalidate';
import { type Presence, PresenceManager } from './presenceManager';

/**
 * Tells how somebody comes and goes while the viewer looks at them; answers its own end. A block between the two tells
 * nobody its reason: it is silence, as of somebody who hides, and asks to read them anew.
 */
export function watchPresence(userId: string, viewerId: string, onChange: (presence: Presence) => void) {
  const endPresence = PresenceManager.subscribeToUser(userId, onChange);
  const onRow = () => {
    invalidate('presence', { userId });
    onChange({ is_online: false, last_seen: null });
  };
  const endSight = watchRowChanges(
    `sight_${viewerId}`,
    [{ table: 'own_removals', filter: `user_id=eq.${viewerId}`, onRow }],
    { resubscribe: true },
  );
  return () => {
    endPresence();
    endSight();
  };
}
