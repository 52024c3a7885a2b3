import {
  DAY_MS,
  eventEnd,
  eventStart,
  formatTimeOfDay,
  HOUR_MS,
  instantAt,
  likelyEnd,
  localDay,
} from '../core/time/time';
import { hasBegun, isOver } from '../data/events/eventHours';
import { hasCategoryIn, programmeConfig } from '../data/events/eventKinds';
import type { CarpoolOffer } from '../data/events/night/carpools';
import type { Event } from '../data/records';
import type { EventSlotProps } from '../shell/slots';
import { estimatedEnd } from './next/estimatedEnd';

/** Where people buy from stalls. */
const VENDOR_CATEGORIES = [
  'food',
  'market',
  'pop-up',
  'expo',
  'fair',
  'festival',
  'foodfestival',
  'braai',
  'wine-tasting',
  'camping',
  'wedding',
  'birthday',
];

export const hasVendors = hasCategoryIn(VENDOR_CATEGORIES);
/** Visitors see the leaderboard where the event's team can enter scores. */
export const hasTeamScores = (event: Event) => programmeConfig(event).features.includes('judge_scores');

/** Guests post moments from the queue until a day after the end. */
export const acceptsMoments = (event: Event, now: Date) =>
  hasBegun(event, new Date(now.getTime() + 2 * HOUR_MS)) && !isOver(event, new Date(now.getTime() - DAY_MS));
/** Moments last a day, so the last one expires two days after the end. */
export const mayHaveMoments = (event: Event, now: Date) =>
  acceptsMoments(event, now) || acceptsMoments(event, new Date(now.getTime() - DAY_MS));

/** Who leaves last still looks for the car. */
const CARPOOL_HOURS_AFTER_END = 6;
/** As long after the end as another party may start, and last. */
const NEXT_STOP_HOURS_AFTER_END = 8;

/** From a camp site they drive on the morning after. */
const isFestival = (event: Event) => Number(eventEnd(event)) - Number(eventStart(event)) > 18 * HOUR_MS;

/** Lifts are there until everybody is home again, also from a night that was called off. */
export function acceptsCarpools(event: Event, now: Date) {
  const end = eventEnd(event);
  return !end || end.getTime() + (isFestival(event) ? 24 : CARPOOL_HOURS_AFTER_END) * HOUR_MS > now.getTime();
}

type CarpoolTimes = Pick<CarpoolOffer, 'created_at' | 'departure_time' | 'return_trip' | 'return_time'>;

/**
 * Whether a lift has driven for the last time. What is stored is the hour alone, on the day it was offered: it is the next
 * one from the morning before the event on, and may be the way home. On which day of a festival nobody knows.
 */
export function hasCarpoolEnded(
  { created_at, departure_time, return_trip, return_time }: CarpoolTimes,
  event: Event,
  now: Date,
) {
  const start = eventStart(event);
  const drives = return_trip ? return_time : departure_time;
  if (!start || !drives || isFestival(event)) return false;
  const from = new Date(
    Math.max(
      Date.parse(created_at),
      Number(start) - (return_trip ? 0 : 12 * HOUR_MS),
      Number(likelyEnd(event)) - (24 - CARPOOL_HOURS_AFTER_END) * HOUR_MS,
    ),
  );
  const at = instantAt(localDay(from), formatTimeOfDay(drives));
  return !!at && Number(at) + (at < from ? DAY_MS : 0) < Number(now);
}

/** From the start on people wonder where to go next, and whoever is there already does too. */
export function suggestsNextStop({ event, hasStarted, isHere }: EventSlotProps, now: Date) {
  const end = estimatedEnd(event);
  return (
    !!event.city &&
    (hasStarted || isHere) &&
    !!end &&
    now.getTime() < end.getTime() + NEXT_STOP_HOURS_AFTER_END * HOUR_MS
  );
}
