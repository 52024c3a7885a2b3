import { onSignOut } from '../../../core/store/userSession';
import { localDay } from '../../../core/time/time';
import { CampaignManager } from '../../../data/business/campaignManager';

const BATCH_DELAY_MS = 1000;

/** Day of the last reported impression, by mission id. Each mission counts once a day. */
const reportedDays = new Map<string, string>();
let pendingIds: string[] = [];

onSignOut(() => reportedDays.clear());

async function send() {
  const ids = pendingIds;
  pendingIds = [];
  if (!ids.length || (await CampaignManager.note('impression', ids))) return;
  // The request failed, so allow these impressions to be reported again.
  for (const id of ids) reportedDays.delete(id);
}

/** Records an impression. Impressions within one second are sent in one request. */
export function recordImpression(id: string) {
  const today = localDay();
  if (reportedDays.get(id) === today) return;
  reportedDays.set(id, today);
  pendingIds.push(id);
  if (pendingIds.length === 1) setTimeout(send, BATCH_DELAY_MS);
}

/** Records a click. Pending impressions are sent first, because the tap may leave the app. */
export function recordClick(id: string) {
  recordImpression(id);
  void send();
  void CampaignManager.note('click', [id]);
}
