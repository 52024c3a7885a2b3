import { forgetWithPerson } from '../../../core/store/personal';
import { localDay } from '../../../core/time/time';
import { CampaignManager } from '../../../data/business/campaignManager';

const TOGETHER_MS = 1000;

/** Reported from here already, by the day: each counts once. */
const reported = new Map<string, string>();
let waiting: string[] = [];

forgetWithPerson(() => reported.clear());

async function send() {
  const ids = waiting;
  waiting = [];
  if (!ids.length || (await CampaignManager.note('impression', ids))) return;
  // The next look counts instead.
  for (const id of ids) reported.delete(id);
}

/** A mission came into view. Those of one look go in one request. */
export function noteSeen(id: string) {
  const today = localDay();
  if (reported.get(id) === today) return;
  reported.set(id, today);
  waiting.push(id);
  if (waiting.length === 1) setTimeout(send, TOGETHER_MS);
}

/** It was tapped, which may lead out of the app: what was seen until then goes first. */
export function noteTap(id: string) {
  noteSeen(id);
  void send();
  void CampaignManager.note('click', [id]);
}
