import type { Deed } from '../../data/people/activityFeedManager';

/** The latest deeds first; what somebody does anew at the same event takes the place of the last time. */
export const BY_LATEST = {
  idOf: ({ kind, actor, event }: Deed) => `${kind}:${actor?.id}:${event?.id}`,
  order: (one: Deed, other: Deed) => Date.parse(other.at) - Date.parse(one.at),
};

/** From where to ask for what is new: the last known deed, or one that was heard of later and happened earlier. */
export function askFrom(known: Deed[], heardAt: string): string {
  const last = Math.max(...known.map(({ at }) => Date.parse(at)));
  const heard = Date.parse(heardAt) - 1;
  return new Date(known.length ? Math.min(last, heard) : heard).toISOString();
}
