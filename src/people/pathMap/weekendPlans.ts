import { GeoUtils, type Spot, spotOf } from '../../core/geo';
import { DAY, dateAt } from '../../core/time/time';
import { type EventToPlan, readEventsToPlan } from '../../data/events/feeds/eventsToPlan';
import type { Event } from '../../data/records';
import { getPlanSlots, type PlanSlot } from './planSlots';

/** A day with what is suggested for it. */
export interface WeekendPlan extends PlanSlot {
  /** On that very day. */
  event: Event | null;
  /** Without one: up to three days before or after. */
  nearby?: Event | null;
}

/** As near as this, more vibes count for more than the way. */
const BAND_KM = 3;
const MOST_DRIFT = 3;
/** Days without anything that are still worth a word. */
const EMPTY_SHOWN = 2;

const vibes = ({ vibe_count }: Event) => vibe_count ?? 0;
const mostLiked = (events: Event[]): Event | undefined =>
  events.reduce<Event | undefined>(
    (best, one) => (best && vibes(best) >= vibes(one) ? best : one),
    undefined,
  );

function distanceTo(position: Spot | null, event: Event) {
  const spot = spotOf(event);
  return position && spot && GeoUtils.getDistance(position.lat, position.lon, spot.lat, spot.lon);
}

/** The best of one day: the most liked of those hardly farther than the nearest. */
function pickFor(events: Event[], position: Spot | null, radiusKm: number) {
  const near = events
    .map((event) => ({ event, km: distanceTo(position, event) }))
    .filter(({ km }) => km === null || km <= radiusKm);
  const nearest = Math.min(...near.flatMap(({ km }) => km ?? []));
  return mostLiked(near.filter(({ km }) => km === null || km <= nearest + BAND_KM).map(({ event }) => event));
}

const daysApart = (one: string, other: string) =>
  Math.abs(dateAt(one)!.getTime() - dateAt(other)!.getTime()) / DAY;

/** The most liked one around that day, the nearest days first. */
function pickNear(events: Event[], date: string) {
  for (let drift = 1; drift <= MOST_DRIFT; drift++) {
    const found = mostLiked(events.filter((event) => daysApart(event.event_date!, date) === drift));
    if (found) return found;
  }
  return null;
}

/** An event for each of these days, until `max` are planned; none is suggested twice. */
export function planDays(
  slots: PlanSlot[],
  candidates: EventToPlan[],
  position: Spot | null,
  radiusKm: number,
  max: number,
): WeekendPlan[] {
  const open = candidates.filter(({ event_date }) => event_date && dateAt(event_date));
  const used = new Set<Event>();
  const planned = new Set<Event>();
  const plans: WeekendPlan[] = [];
  for (const slot of slots) {
    if (plans.length >= max) break;
    const onDay = open.filter(({ event_date, days = [event_date] }) => days.includes(slot.date));
    const pick = (events: Event[]) => pickFor(events, position, radiusKm);
    // A festival goes on: the day after has room for something else.
    const event = pick(onDay.filter((one) => !planned.has(one))) ?? pick(onDay);
    // Somebody who was told of it for the day before need not be told again.
    if (event && used.has(event)) continue;
    const nearby = event
      ? null
      : pickNear(
          // What goes on since before the first of these days may be over by then.
          open.filter((one) => !used.has(one) && one.event_date! >= slots[0].date),
          slot.date,
        );
    const found = event ?? nearby;
    if (found) used.add(found);
    if (event) planned.add(event);
    plans.push(event ? { ...slot, event } : { ...slot, event: null, nearby });
  }
  const surplus = plans.filter(({ event, nearby }) => !event && !nearby).slice(EMPTY_SHOWN);
  return plans.filter((plan) => !surplus.includes(plan));
}

/** What to do on the next weekend days and holidays, near a place; undefined when it could not be read. */
export async function suggestWeekendPlans(
  userId: string,
  position: Spot | null,
  { weeks = 5, radiusKm = 40, max = 5 } = {},
): Promise<WeekendPlan[] | undefined> {
  const slots = getPlanSlots(weeks, new Date());
  if (!slots.length) return [];
  const candidates = await readEventsToPlan(userId, {
    from: slots[0].date,
    to: slots.at(-1)!.date,
    position,
    radiusKm,
  });
  return candidates && planDays(slots, candidates, position, radiusKm, max);
}
