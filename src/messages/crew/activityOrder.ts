import type { CrewAction } from '../../data/people/activityFeedManager';

/** List options: newest first. A repeated action at the same event replaces the earlier one. */
export const ACTIVITY_LIST_OPTIONS = {
  idOf: ({ kind, actor, event }: CrewAction) => `${kind}:${actor?.id}:${event?.id}`,
  order: (a: CrewAction, b: CrewAction) => Date.parse(b.at) - Date.parse(a.at),
};

/**
 * Returns the time from which to refetch. An activity that was sent late can be older than the last known
 * one.
 */
export function refetchStartOf(activities: CrewAction[], earliestReport: string): string {
  const last = Math.max(...activities.map(({ at }) => Date.parse(at)));
  const reportedAt = Date.parse(earliestReport) - 1;
  return new Date(activities.length ? Math.min(last, reportedAt) : reportedAt).toISOString();
}
