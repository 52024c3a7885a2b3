import { storage } from '../../core/store/storage';
import { tell } from '../../core/tell';
import { hasRow } from '../kit/hasRow';
import { createOutbox } from '../kit/outbox';
import { unsentKey } from '../kit/unsentKey';
import { type Report, ReportManager } from './reportManager';

/** A good line answers within this. */
const PATIENCE_MS = 2000;

type News = 'stored' | 'waiting' | { refusal: string };

/** Sheets that wait for an answer, by the report's id. */
const listeners = new Map<string, (news: News) => void>();

/** Reports on their way: they go on when the sheet or the app is closed, and without a connection once there is one. */
export const newReports = createOutbox<{ report: Report }, true>({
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
    newReports.drop(id);
    const hear = listeners.get(id);
    if (hear) hear({ refusal });
    else tell(`Your report was not sent. ${refusal}`, 'error', 9000);
  },
});
// Nobody else hears of it: somebody may look over their shoulder.
newReports.onStored((_, { id }) => listeners.get(id)?.('stored'));

/** Tells what becomes of a report, until the answered function is called. */
export function sendReport(userId: string, report: Report, onNews: (news: News) => void) {
  const { id } = newReports.post(userId, { report });
  const timer = setTimeout(() => onNews('waiting'), PATIENCE_MS);
  listeners.set(id, (news) => {
    clearTimeout(timer);
    onNews(news);
  });
  return () => {
    clearTimeout(timer);
    listeners.delete(id);
  };
}

/** Ends once nothing waits any more, or after four seconds: what somebody complains about may be out of their sight after a block. */
export async function reportsLeft(userId: string) {
  newReports.open(userId);
  for (let looks = 0; looks < 20; looks++) {
    if (!(await storage.keys(unsentKey(userId, 'report', ''))).length) return;
    // Their own next try may come half a minute after the line is back.
    for (const { id } of newReports.all()) newReports.retry(id);
    await new Promise((resolve) => setTimeout(resolve, 200));
  }
}
