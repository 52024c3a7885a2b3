import { forgetWithPerson } from '../../../core/store/personal';
import { localDay } from '../../../core/time/time';
import { CampaignManager } from '../../../data/business/campaignManager';

const TOGETHER_MS = 1000;

/** Reported from here already: each counts once a day. */
const reported = new Set<string>();
let waiting: string[] = [];

forgetWithPerson(() => reported.clear());

function send() {
  const ids = waiting;
  waiting = [];
  if (ids.length) void CampaignManager.note('impression', ids);
}

/** A mission came into view. Those of one look go in one request. */
export function noteSeen(id: string) {
  const deed = `${localDay()} ${id}`;
  if (reported.has(deed)) return;
  reported.add(deed);
  waiting.push(id);
  if (waiting.length === 1) setTimeout(send, TOGETHER_MS);
}

/** It was tapped, which may lead out of the app: what was seen until then goes first. */
export function noteTap(id: string) {
  noteSeen(id);
  send();
  void CampaignManager.note('click', [id]);
}
