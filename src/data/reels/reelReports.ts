import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';

export const REEL_REPORT_REASONS = [
  { key: 'spam', label: 'Spam' },
  { key: 'inappropriate', label: 'Inappropriate' },
  { key: 'misleading', label: 'Misleading' },
  // Same key as in all other reports, because moderators see these first.
  { key: 'Safety concern', label: 'Safety concern' },
] as const;
export type ReelReportReason = (typeof REEL_REPORT_REASONS)[number]['key'];

/** Reports a reel to the moderators. A second report by the same user replaces the reason. */
export const reportReel = (reelId: string, userId: string, reason: ReelReportReason) =>
  callWrite('reportReel', () =>
    backendClient
      .from('reel_reports')
      .upsert({ reel_id: reelId, reporter_id: userId, reason }, { onConflict: 'reel_id,reporter_id' }),
  );
