import { GeoUtils, type LatLon, latLonOf } from '../../core/geo';
import { DAY_MS, instantAt } from '../../core/time/time';
import { type EventSuggestion, readEventSuggestions } from '../../data/events/feeds/eventsToPlan';
import type { Event } from '../../data/records';
import { getPlanSlots, type PlanSlot } from './planSlots';

export interface WeekendPlan extends PlanSlot {
  /** Event on that day. */
  event: Event | null;
  /** Used if `event` is null: an event up to three days before or after. */
  nearby?: Event | null;
}

/** Within this difference in distance, vibes matter more than distance. */
const SIMILAR_DISTANCE_KM = 3;
const MAX_DAYS_APART = 3;
const MAX_EMPTY_DAYS = 2;

const vibeCountOf = ({ vibe_count }: Event) => vibe_count ?? 0;
const mostVibedOf = (events: Event[]): Event | undefined =>
  events.reduce<Event | undefined>(
    (best, event) => (best && vibeCountOf(best) >= vibeCountOf(event) ? best : event),
    undefined,
  );

function distanceTo(position: LatLon | null, event: Event) {
  const spot = latLonOf(event);
  return position && spot && GeoUtils.getDistance(position.lat, position.lon, spot.lat, spot.lon);
}

/**
 * Returns the event with the most vibes among the closest ones, which may be slightly farther away than the
 * nearest.
 */
function pickFor(events: Event[], position: LatLon | null, radiusKm: number) {
  const closestEvents = events
    .map((event) => ({ event, km: distanceTo(position, event) }))
    .filter(({ km }) => km === null || km <= radiusKm);
  const nearest = Math.min(...closestEvents.flatMap(({ km }) => km ?? []));
  return mostVibedOf(
    closestEvents
      .filter(({ km }) => km === null || km <= nearest + SIMILAR_DISTANCE_KM)
      .map(({ event }) => event),
  );
}

const daysBetween = (a: string, b: string) =>
  Math.abs(instantAt(a)!.getTime() - instantAt(b)!.getTime()) / DAY_MS;

/** Returns the event with the most vibes around that day, closest days first. */
function pickNear(events: Event[], date: string) {
  for (let dayOffset = 1; dayOffset <= MAX_DAYS_APART; dayOffset++) {
    const match = mostVibedOf(events.filter((event) => daysBetween(event.event_date!, date) === dayOffset));
    if (match) return match;
  }
  return null;
}

/** Suggests an event for each day, up to `max`, without repeating one. */
export function suggestPlans(
  slots: PlanSlot[],
  candidates: EventSuggestion[],
  position: LatLon | null,
  radiusKm: number,
  max: number,
): WeekendPlan[] {
  const open = candidates.filter(({ event_date }) => event_date && instantAt(event_date));
  const used = new Set<Event>();
  const planned = new Set<Event>();
  const plans: WeekendPlan[] = [];
  for (const slot of slots) {
    if (plans.length >= max) break;
    const onDay = open.filter(({ event_date, days = [event_date] }) => days.includes(slot.date));
    const pick = (events: Event[]) => pickFor(events, position, radiusKm);
    // Prefer a new event for the second day of a festival that is already planned.
    const event = pick(onDay.filter((candidate) => !planned.has(candidate))) ?? pick(onDay);
    // Don't suggest an event again that was suggested for the day before.
    if (event && used.has(event)) continue;
    const nearby = event
      ? null
      : pickNear(
          // Skip events that started before the first day; they may be over.
          open.filter((candidate) => !used.has(candidate) && candidate.event_date! >= slots[0].date),
          slot.date,
        );
    const suggestion = event ?? nearby;
    if (suggestion) used.add(suggestion);
    if (event) planned.add(event);
    plans.push(event ? { ...slot, event } : { ...slot, event: null, nearby });
  }
  const surplus = plans.filter(({ event, nearby }) => !event && !nearby).slice(MAX_EMPTY_DAYS);
  return plans.filter((plan) => !surplus.includes(plan));
}

/**
 * Suggests events for the next weekend days and holidays near a position; undefined if the request failed.
 */
export async function suggestWeekendPlans(
  userId: string,
  position: LatLon | null,
  { weeks = 5, radiusKm = 40, max = 5 } = {},
): Promise<WeekendPlan[] | undefined> {
  const slots = getPlanSlots(weeks, new Date());
  if (!slots.length) return [];
  const candidates = await readEventSuggestions(userId, {
    from: slots[0].date,
    to: slots.at(-1)!.date,
    position,
    radiusKm,
  });
  return candidates && suggestPlans(slots, candidates, position, radiusKm, max);
}
