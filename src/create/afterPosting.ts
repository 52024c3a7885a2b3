import { VibeEquityLedger } from '../data/economy/vibeEquityLedger';
import { FeedManager } from '../data/events/feeds/feedManager';
import { invalidate } from '../data/kit/invalidate';
import type { Event } from '../data/records';
import type { LocationFix } from '../device/place/locationService';

/** Adds the event to the feeds of matching people if it repeats or has a target audience. */
async function route(event: Event, userId: string, position: LocationFix | null) {
  if (!event.is_recurring && !event.audience) return;
  const { computeUserDeepProfile, routeRecurringEvent, routeTargetedEvent } = await import(
    '../data/ranking/personalizationEngine'
  );
  if (event.is_recurring) {
    void computeUserDeepProfile(userId);
    void routeRecurringEvent(event.id, event);
  }
  if (event.audience) void routeTargetedEvent(event.id, event.audience, position ?? {});
}

/** Invalidates the cached event lists and adds the new event to the feeds of matching people. */
export function announceNewEvent(event: Event, userId: string, position: LocationFix | null) {
  FeedManager.invalidate(event.id);
  invalidate('ownEvents');
  route(event, userId, position).catch(() => {});
}

/** Rewards the host for posting an event or a whole tour. */
export const rewardHost = (userId: string) =>
  void VibeEquityLedger.mintEquity(userId, 'EVENT_HOSTING').catch(() => {});
