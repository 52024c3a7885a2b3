import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';

/** Why somebody complains, and how it is asked. */
export const REEL_REPORT_REASONS = [
  { key: 'spam', label: 'Spam' },
  { key: 'inappropriate', label: 'Inappropriate' },
  { key: 'misleading', label: 'Misleading' },
  // As in all other reports: moderators find it first.
  { key: 'Safety concern', label: 'Safety concern' },
] as const;
export type ReelReportReason = (typeof REEL_REPORT_REASONS)[number]['key'];

/** Tells the moderators. A second complaint of the same person replaces the reason. */
export const reportReel = (reelId: string, userId: string, reason: ReelReportReason) =>
  callWrite('reportReel', [
    () =>
      backendClient
        .from('reel_reports')
        .upsert({ reel_id: reelId, reporter_id: userId, reason }, { onConflict: 'reel_id,reporter_id' }),
  ]);
