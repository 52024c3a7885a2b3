import { storage } from '../../core/store/storage';
import { showToast } from '../../core/toast';
import { hasRow } from '../kit/hasRow';
import { createOutbox } from '../kit/outbox';
import { unsentKey } from '../kit/unsentKey';
import { type Report, ReportManager } from './reportManager';

/** A good line answers within this. */
const CONFIRM_TIMEOUT_MS = 2000;

type ReportStatus = 'stored' | 'waiting' | { refusal: string };

/** Sheets that wait for an answer, by the report's id. */
const statusCallbacks = new Map<string, (news: ReportStatus) => void>();

/** Reports on their way: they go on when the sheet or the app is closed, and without a connection once there is one. */
export const reportOutbox = createOutbox<{ report: Report }, true>({
  name: 'report',
  async deliver({ userId, report }) {
    if (await ReportManager.submit(userId, report)) return true;
    throw new Error('Please try again.');
  },
  // An earlier one may stand there: sent again, this one adds what is new and nothing twice.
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
// Nobody else hears of it: somebody may look over their shoulder.
reportOutbox.onStored((_, { id }) => statusCallbacks.get(id)?.('stored'));

/** Tells what becomes of a report, until the answered function is called. */
export function sendReport(userId: string, report: Report, onNews: (news: ReportStatus) => void) {
  const { id } = reportOutbox.post(userId, { report });
  const timer = setTimeout(() => onNews('waiting'), CONFIRM_TIMEOUT_MS);
  statusCallbacks.set(id, (status) => {
    clearTimeout(timer);
    onNews(status);
  });
  return () => {
    clearTimeout(timer);
    statusCallbacks.delete(id);
  };
}

/** Ends once nothing waits any more, or after four seconds: what somebody complains about may be out of their sight after a block. */
export async function flushReports(userId: string) {
  reportOutbox.open(userId);
  for (let check = 0; check < 20; check++) {
    if (!(await storage.keys(unsentKey(userId, 'report', ''))).length) return;
    // Their own next try may come half a minute after the line is back.
    for (const { id } of reportOutbox.all()) reportOutbox.retry(id);
    await new Promise((resolve) => setTimeout(resolve, 200));
  }
}
