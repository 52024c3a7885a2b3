import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';

/**
 * Marks all entries of a user's activity list as read. Separate file, because the feed needs nothing else of
 * the list.
 */
export const markAllRead = (userId: string) =>
  callWrite('ActivityFeedManager.markAllRead', () =>
    backendClient.rpc('mark_activity_read', { p_user_id: userId }),
  );
