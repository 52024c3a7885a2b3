import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';

export type ReelComplaint = 'spam' | 'inappropriate' | 'misleading';

/** Tells the moderators. A second complaint of the same person replaces the reason. */
export const reportReel = (reelId: string, userId: string, reason: ReelComplaint) =>
  callWrite('reportReel', [
    () =>
      backendClient
        .from('reel_reports')
        .upsert({ reel_id: reelId, reporter_id: userId, reason }, { onConflict: 'reel_id,reporter_id' }),
  ]);
