import { onSignOut } from '../../../core/store/userSession';
import { localDay } from '../../../core/time/time';
import { CampaignManager } from '../../../data/business/campaignManager';

const BATCH_DELAY_MS = 1000;

/** Reported from here already, by the day: each counts once. */
const reportedDays = new Map<string, string>();
let pendingIds: string[] = [];

onSignOut(() => reportedDays.clear());

async function send() {
  const ids = pendingIds;
  pendingIds = [];
  if (!ids.length || (await CampaignManager.note('impression', ids))) return;
  // The next look counts instead.
  for (const id of ids) reportedDays.delete(id);
}

/** A mission came into view. Those of one look go in one request. */
export function recordImpression(id: string) {
  const today = localDay();
  if (reportedDays.get(id) === today) return;
  reportedDays.set(id, today);
  pendingIds.push(id);
  if (pendingIds.length === 1) setTimeout(send, BATCH_DELAY_MS);
}

/** It was tapped, which may lead out of the app: what was seen until then goes first. */
export function recordClick(id: string) {
  recordImpression(id);
  void send();
  void CampaignManager.note('click', [id]);
}
