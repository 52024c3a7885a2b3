import { isWithinKm, type LatLon, MAX_TONIGHT_DISTANCE_KM } from '../../core/geo';
import { addDays, localDay } from '../../core/time/time';
import { capacityStatusOf } from '../../data/events/door/capacityManager';
import { canLeadList, isOver } from '../../data/events/eventHours';
import type { Event } from '../../data/records';
import { CATEGORY_CONFIG } from '../../eventkit/categories';
import { isEventUnavailable } from '../../eventkit/eventAvailability';
import { matchesExploreFilter } from '../explore/exploreFilter';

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

export type RouletteSegment = (typeof ROULETTE_SEGMENTS)[number];

export const SEGMENT_DEGREES = 360 / ROULETTE_SEGMENTS.length;
export const SPIN_DURATION_MS = 3800;

/** Returns a segment's label and colour; `primary` is the default colour. */
export function segmentAppearance(key: RouletteSegment, primary: string) {
  if (key === 'all') return { label: 'Surprise Me', short: 'Surprise', icon: 'globe', color: primary };
  const { label, icon, color } = CATEGORY_CONFIG[key] ?? {
    label: key[0].toUpperCase() + key.slice(1),
    icon: 'shuffle',
    color: primary,
  };
  return { label, short: label, icon, color };
}

/**
 * Returns events of a category the viewer can still attend: tonight's within driving distance, or else this
 * week's, or else all upcoming ones. Distant events are used only if none is near.
 */
export function rouletteCandidates(
  events: readonly Event[],
  selectedSegment: RouletteSegment,
  viewerPosition: LatLon | null,
  now: Date,
): readonly Event[] {
  const matchesSegment =
    selectedSegment === 'all'
      ? () => true
      : matchesExploreFilter({ moods: [], category: selectedSegment, sport: null });
  const open = events.filter(
    (event) =>
      matchesSegment(event) &&
      !isEventUnavailable(event) &&
      !isOver(event, now) &&
      !capacityStatusOf(event).isSoldOut,
  );
  const nearbyEvents = open.filter(
    (event) => !viewerPosition || isWithinKm(viewerPosition, event, MAX_TONIGHT_DISTANCE_KM),
  );
  const today = localDay(now);
  const eventsUntil = (day: string) =>
    nearbyEvents.filter((event) => (event.event_date ?? '9') <= day && canLeadList(event, now));
  return (
    [eventsUntil(today), eventsUntil(addDays(today, 6)), nearbyEvents].find(({ length }) => length) ?? open
  );
}

/** Returns the index of the event's category on the wheel, or else of the selected one. */
export function segmentIndexOf({ category }: Pick<Event, 'category'>, selectedSegment: RouletteSegment) {
  const categoryIndex = ROULETTE_SEGMENTS.indexOf(category?.toLowerCase() as RouletteSegment);
  return categoryIndex > 0 ? categoryIndex : ROULETTE_SEGMENTS.indexOf(selectedSegment);
}

/**
 * Returns the wheel's final angle: four full turns plus the rotation that brings the segment under the
 * pointer.
 */
export const finalAngle = (segment: number) => 1440 + 360 - SEGMENT_DEGREES * segment;

/** Returns the times of the wheel's clicks in milliseconds, with growing intervals. */
export function wheelTickTimes() {
  const times: number[] = [];
  for (let k = 1, time = 0; k <= 28; k++) {
    time += 35 + 0.45 * k ** 2.1;
    if (time >= SPIN_DURATION_MS) break;
    times.push(time);
  }
  return times;
}
