import { EVENING_KM, isAround, type Spot } from '../../core/geo';
import { addDays, localDay } from '../../core/time/time';
import { capacityStatus } from '../../data/events/door/capacityManager';
import { isOver, mayLead } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { CATEGORY_CONFIG } from '../../eventkit/categories';
import { isOff } from '../../eventkit/isOff';
import { belongsTo } from '../explore/narrowing';

export const ROULETTE_SEGMENTS = [
  'all',
  'music',
  'nightlife',
  'sport',
  'art',
  'food',
  'culture',
  'wellness',
  'tech',
  'comedy',
] as const;

export type Segment = (typeof ROULETTE_SEGMENTS)[number];

export const STEP = 360 / ROULETTE_SEGMENTS.length;
export const SPIN_MS = 3800;

/** How a segment looks; `primary` is for those without a colour of their own. */
export function segmentLook(key: Segment, primary: string) {
  if (key === 'all') return { label: 'Surprise Me', short: 'Surprise', icon: 'globe', color: primary };
  const { label, icon, color } = CATEGORY_CONFIG[key] ?? {
    label: key[0].toUpperCase() + key.slice(1),
    icon: 'shuffle',
    color: primary,
  };
  return { label, short: label, icon, color };
}

/**
 * Events of a kind that one can still go to: tonight's within an evening's drive; without any, this week's; else whatever
 * is coming, far away only when nothing is near.
 */
export function candidates(
  events: readonly Event[],
  chosen: Segment,
  place: Spot | null,
  now: Date,
): readonly Event[] {
  const isWanted = chosen === 'all' ? () => true : belongsTo({ moods: [], category: chosen, sport: null });
  const open = events.filter(
    (event) => isWanted(event) && !isOff(event) && !isOver(event, now) && !capacityStatus(event).isSoldOut,
  );
  const near = open.filter((event) => !place || isAround(place, event, EVENING_KM));
  const today = localDay(now);
  const until = (day: string) =>
    near.filter((event) => (event.event_date ?? '9') <= day && mayLead(event, now));
  return [until(today), until(addDays(today, 6)), near].find(({ length }) => length) ?? open;
}

/** The field that stands for an event: its category's, else that of the kind it was looked for under. */
export function segmentOf({ category }: Pick<Event, 'category'>, chosen: Segment) {
  const own = ROULETTE_SEGMENTS.indexOf(category?.toLowerCase() as Segment);
  return own > 0 ? own : ROULETTE_SEGMENTS.indexOf(chosen);
}

/** Four whole turns, and as much of a fifth as brings the field under the pointer. */
export const endAngle = (segment: number) => 1440 + 360 - STEP * segment;

/** When the wheel clicks, in milliseconds from its start: each gap is longer than the one before. */
export function tickTimes() {
  const times: number[] = [];
  for (let k = 1, at = 0; k <= 28; k++) {
    at += 35 + 0.45 * k ** 2.1;
    if (at >= SPIN_MS) break;
    times.push(at);
  }
  return times;
}
