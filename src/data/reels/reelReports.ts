import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';

/** Why somebody complains, and how it is asked. */
export const REEL_COMPLAINTS = [
  { key: 'spam', label: 'Spam' },
  { key: 'inappropriate', label: 'Inappropriate' },
  { key: 'misleading', label: 'Misleading' },
  // As in all other reports: moderators find it first.
  { key: 'Safety concern', label: 'Safety concern' },
] as const;
export type ReelComplaint = (typeof REEL_COMPLAINTS)[number]['key'];

/** Tells the moderators. A second complaint of the same person replaces the reason. */
export const reportReel = (reelId: string, userId: string, reason: ReelComplaint) =>
  callWrite('reportReel', [
    () =>
      backendClient
        .from('reel_reports')
        .upsert({ reel_id: reelId, reporter_id: userId, reason }, { onConflict: 'reel_id,reporter_id' }),
  ]);
