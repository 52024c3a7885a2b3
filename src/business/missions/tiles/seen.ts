import { forgetWithPerson } from '../../../core/store/personal';
import { localDay } from '../../../core/time/time';
import { CampaignManager } from '../../../data/business/campaignManager';

const TOGETHER_MS = 1000;

/** Reported from here already: each counts once a day. */
const reported = new Set<string>();
let waiting: string[] = [];

forgetWithPerson(() => reported.clear());

/** A mission came into view. Those of one look go in one request. */
export function noteSeen(id: string) {
  const deed = `${localDay()} ${id}`;
  if (reported.has(deed)) return;
  reported.add(deed);
  waiting.push(id);
  if (waiting.length > 1) return;
  setTimeout(() => {
    const ids = waiting;
    waiting = [];
    void CampaignManager.note('impression', ids);
  }, TOGETHER_MS);
}
