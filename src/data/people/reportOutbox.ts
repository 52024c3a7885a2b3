import { storage } from '../../core/store/storage';
import { showToast } from '../../core/toast';
import { hasRow } from '../kit/hasRow';
import { createOutbox } from '../kit/outbox';
import { unsentKey } from '../kit/unsentKey';
import { type Report, ReportManager } from './reportManager';

/** Time after which the report sheet shows that the report is still pending. */
const CONFIRM_TIMEOUT_MS = 2000;

type ReportStatus = 'stored' | 'waiting' | { refusal: string };

/** Callbacks of open report sheets, by report ID. */
const statusCallbacks = new Map<string, (status: ReportStatus) => void>();

/** Reports that are being sent. They are retried after a reconnect and after a restart. */
export const reportOutbox = createOutbox<{ report: Report }, true>({
  name: 'report',
  async deliver({ userId, report }) {
    const { isStored, reason } = await ReportManager.submit(userId, report);
    if (isStored) return true;
    throw new Error(reason ?? 'Please try again.');
  },
  // An existing report may be an older one. Sending again adds new details without duplicates.
  async find({ userId, report: { targetId, targetType } }) {
    const pair = { reporter_id: userId, target_id: targetId, target_type: targetType };
    return (await hasRow('newReports', 'reports', pair)) === undefined ? undefined : null;
  },
  onRefused({ id, reason: refusal = '' }) {
    reportOutbox.drop(id);
    const onStatus = statusCallbacks.get(id);
    if (onStatus) onStatus({ refusal });
    else showToast(`Your report was not sent. ${refusal}`, 'error', 9000);
  },
});
// Don't show a toast, because another person may be looking at the screen.
reportOutbox.onStored((_, { id }) => statusCallbacks.get(id)?.('stored'));

/** Sends a report and passes its status to `onStatusChange`. Returns a function that stops the updates. */
export function sendReport(userId: string, report: Report, onStatusChange: (status: ReportStatus) => void) {
  const { id } = reportOutbox.post(userId, { report });
  const timer = setTimeout(() => onStatusChange('waiting'), CONFIRM_TIMEOUT_MS);
  statusCallbacks.set(id, (status) => {
    clearTimeout(timer);
    onStatusChange(status);
  });
  return () => {
    clearTimeout(timer);
    statusCallbacks.delete(id);
  };
}

/**
 * Waits until all reports are sent, up to four seconds, because the reported content may be unreadable after
 * a block.
 */
export async function flushReports(userId: string) {
  reportOutbox.open(userId);
  for (let check = 0; check < 20; check++) {
    if (!(await storage.keys(unsentKey(userId, 'report', ''))).length) return;
    // The outbox itself may wait up to 30 seconds for its next retry.
    for (const { id } of reportOutbox.all()) reportOutbox.retry(id);
    await new Promise((resolve) => setTimeout(resolve, 200));
  }
}
