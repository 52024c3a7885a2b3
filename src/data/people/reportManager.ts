import { backendClient } from '../../core/backend/backendClient';
import { callStore } from '../../core/backend/requests';

export const REPORT_REASONS = [
  'Misleading information',
  'Inappropriate content',
  'Spam or fake event',
  'Hate speech',
  'Safety concern',
  'Copyright violation',
  'Other',
] as const;

/** Content types that can be reported, with their labels. */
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
   * Reports content to the moderators. Further reports of the same content are merged until it is decided.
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
    // The fallback function doesn't store the details.
    return callStore<unknown>(
      `ReportManager.submit:${targetId}`,
      trimmedDetails ? store : [store, storeReason],
    );
  },
};
