import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';

/** All that a person's activity list holds counts as read. By itself, since the feed needs nothing else of the list. */
export const markAllRead = (userId: string) =>
  callWrite('ActivityFeedManager.markAllRead', () =>
    backendClient.rpc('mark_activity_read', { p_user_id: userId }),
  );
