import { watchRowChanges } from '../../core/backend/useRowChanges';
import { invalidate } from '../kit/invalidate';
import { type Presence, PresenceManager } from './presenceManager';

/**
 * Calls `onChange` when the person's online status changes. Returns an unsubscribe function. After a block,
 * the person appears offline, and the caller should reload the profile.
 */
export function watchPresence(userId: string, viewerId: string, onChange: (presence: Presence) => void) {
  const endPresence = PresenceManager.subscribeToUser(userId, onChange);
  const onRow = () => {
    invalidate('presence', { userId });
    onChange({ is_online: false, last_seen: null });
  };
  const endRemovalWatch = watchRowChanges(
    `sight_${viewerId}`,
    [{ table: 'own_removals', filter: `user_id=eq.${viewerId}`, onRow }],
    { resubscribe: true },
  );
  return () => {
    endPresence();
    endRemovalWatch();
  };
}
