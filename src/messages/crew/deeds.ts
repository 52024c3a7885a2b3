import type { Deed } from '../../data/people/activityFeedManager';

/** More than one answer brings: whoever is out now stays, however much the others do. */
const MOST = 150;

const subject = ({ kind, actor, event }: Deed) => `${kind}:${actor?.id}:${event?.id}`;

/** The newer deeds first; what somebody does anew at the same event takes the place of the last time. */
export function withNewer(known: Deed[], newer: Deed[]): Deed[] {
  const again = new Set(newer.map(subject));
  return [...newer, ...known.filter((deed) => !again.has(subject(deed)))].slice(0, MOST);
}

/** From where to ask for what is new: the last known deed, or one that was heard of later and happened earlier. */
export function askFrom(known: Deed[], heardAt: string): string {
  const last = Math.max(...known.map(({ at }) => Date.parse(at)));
  const heard = Date.parse(heardAt) - 1;
  return new Date(known.length ? Math.min(last, heard) : heard).toISOString();
}
