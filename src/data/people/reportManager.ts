import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';

export const REPORT_REASONS = [
  'Misleading information',
  'Inappropriate content',
  'Spam or fake event',
  'Hate speech',
  'Safety concern',
  'Copyright violation',
  'Other',
] as const;

/** What moderators are told about, and how it is called. */
export const REPORT_TARGETS = {
  event: 'Event',
  user: 'User',
  echo: 'Echo',
  request: 'Request',
  photo: 'Photo',
  moment: 'Moment',
  story: 'Story',
  lift: 'Lift',
  poll: 'Poll',
  song: 'Song',
  message: 'Message',
  line: 'Message',
  comment: 'Comment',
  review: 'Review',
  mission: 'Mission',
  question: 'Question',
  gig: 'Gig',
  booking: 'Booking',
  feedback: 'Review',
  card: 'Card',
  club: 'Club',
  crew: 'Crew',
  route: 'Route',
};
export type ReportTarget = keyof typeof REPORT_TARGETS;

export interface Report {
  targetId: string;
  targetType: ReportTarget;
  reason: string;
  details?: string;
}

export const ReportManager = {
  /**
   * Tells the moderators. A second report of the same thing is added to the first one until they have decided.
   * Raises the backend's own no.
   */
  submit(reporterId: string, { targetId, targetType, reason, details }: Report) {
    const trimmedDetails = details?.trim() || null;
    const store = () =>
      backendClient.from('reports').upsert(
        {
          reporter_id: reporterId,
          target_id: targetId,
          target_type: targetType,
          reason,
          details: trimmedDetails,
        },
        { onConflict: 'reporter_id,target_id,target_type', ignoreDuplicates: true },
      );
    const storeReason = () =>
      backendClient.rpc('submit_report', {
        p_reporter_id: reporterId,
        p_target_id: targetId,
        p_target_type: targetType,
        p_reason: reason,
      });
    // The other way would lose what was written.
    return callWrite(`ReportManager.submit:${targetId}`, [store, trimmedDetails ? store : storeReason], {
      attemptsPerTier: 2,
      baseMs: 300,
      throwsRefusal: true,
    });
  },
};
