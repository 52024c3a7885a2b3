import { VibeEquityLedger } from '../data/economy/vibeEquityLedger';
import { FeedManager } from '../data/events/feedManager';
import type { Event } from '../data/records';
import type { LocationFix } from '../device/locationService';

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

/** What follows a new event, behind whatever its host does next. */
export function afterPosting(event: Event, userId: string, position: LocationFix | null) {
  FeedManager.invalidate(event.id);
  VibeEquityLedger.mintEquity(userId, 'EVENT_HOSTING').catch(() => {});
  route(event, userId, position).catch(() => {});
}
