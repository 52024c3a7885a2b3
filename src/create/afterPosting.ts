import { VibeEquityLedger } from '../data/economy/vibeEquityLedger';
import { FeedManager } from '../data/events/feeds/feedManager';
import { invalidate } from '../data/kit/invalidate';
import type { Event } from '../data/records';
import type { LocationFix } from '../device/place/locationService';

/** Puts a repeating event, and one that is meant for somebody, before the people it suits. */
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

/** Lets others find a new event. */
export function announceNewEvent(event: Event, userId: string, position: LocationFix | null) {
  FeedManager.invalidate(event.id);
  invalidate('ownEvents');
  route(event, userId, position).catch(() => {});
}

/** What an event, or a whole tour, brings its host. */
export const rewardHost = (userId: string) =>
  void VibeEquityLedger.mintEquity(userId, 'EVENT_HOSTING').catch(() => {});
