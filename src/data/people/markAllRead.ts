import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';

/**
 * Marks all entries of a user's activity list as read. Kept in its own file, so that the feed doesn't load
 * the whole list.
 */
export const markAllRead = (userId: string) =>
  callWrite(
    'ActivityFeedManager.markAllRead',
    () => backendClient.rpc('mark_activity_read', { p_user_id: userId }),
    { attempts: 1 },
  );
