import type { CrewAction } from '../../data/people/activityFeedManager';

/** The latest deeds first; what somebody does anew at the same event takes the place of the last time. */
export const LATEST_FIRST = {
  idOf: ({ kind, actor, event }: CrewAction) => `${kind}:${actor?.id}:${event?.id}`,
  order: (a: CrewAction, b: CrewAction) => Date.parse(b.at) - Date.parse(a.at),
};

/** From where to ask for what is new: the last known deed, or one that was heard of later and happened earlier. */
export function refetchStartOf(activities: CrewAction[], earliestReport: string): string {
  const last = Math.max(...activities.map(({ at }) => Date.parse(at)));
  const reportedAt = Date.parse(earliestReport) - 1;
  return new Date(activities.length ? Math.min(last, reportedAt) : reportedAt).toISOString();
}
