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

/** Categories of events that can have vendors. */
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

export const canHaveVendors = hasCategoryIn(VENDOR_CATEGORIES);
/** Returns whether the leaderboard is shown: only if the event's team can enter scores. */
export const canHaveTeamScores = (event: Event) => programmeConfig(event).features.includes('judge_scores');

/** Returns whether guests can post moments: from two hours before the start until a day after the end. */
export const acceptsMoments = (event: Event, now: Date) =>
  hasBegun(event, new Date(now.getTime() + 2 * HOUR_MS)) && !isOver(event, new Date(now.getTime() - DAY_MS));
/** Returns whether moments may exist. They last a day, so the last one expires two days after the end. */
export const mayHaveMoments = (event: Event, now: Date) =>
  acceptsMoments(event, now) || acceptsMoments(event, new Date(now.getTime() - DAY_MS));

/** Guests who leave last still need to find the car. */
const CARPOOL_HOURS_AFTER_END = 6;
/** Covers the start and length of another party after the end. */
const NEXT_STOP_HOURS_AFTER_END = 8;

/** Returns whether the event lasts longer than a night. Its guests camp and drive home the next morning. */
const isFestival = (event: Event) => Number(eventEnd(event)) - Number(eventStart(event)) > 18 * HOUR_MS;

/** Returns whether carpools are shown: until guests are home, even after a cancellation. */
export function acceptsCarpools(event: Event, now: Date) {
  const end = eventEnd(event);
  return !end || end.getTime() + (isFestival(event) ? 24 : CARPOOL_HOURS_AFTER_END) * HOUR_MS > now.getTime();
}

type CarpoolTimes = Pick<CarpoolOffer, 'created_at' | 'departure_time' | 'return_trip' | 'return_time'>;

/**
 * Returns whether a carpool has made its last trip. Stored times have the date of the offer, so the date is
 * derived from the event. It stays unknown for festivals.
 */
export function hasCarpoolEnded(
  { created_at, departure_time, return_trip, return_time }: CarpoolTimes,
  event: Event,
  now: Date,
) {
  const start = eventStart(event);
  const departure = return_trip ? return_time : departure_time;
  if (!start || !departure || isFestival(event)) return false;
  const from = new Date(
    Math.max(
      Date.parse(created_at),
      Number(start) - (return_trip ? 0 : 12 * HOUR_MS),
      Number(likelyEnd(event)) - (24 - CARPOOL_HOURS_AFTER_END) * HOUR_MS,
    ),
  );
  const departsAt = instantAt(localDay(from), formatTimeOfDay(departure));
  return !!departsAt && Number(departsAt) + (departsAt < from ? DAY_MS : 0) < Number(now);
}

/**
 * Returns whether to suggest a next event: after the start, or earlier for guests who have already arrived.
 */
export function suggestsNextStop({ event, hasStarted, isHere }: EventSlotProps, now: Date) {
  const end = estimatedEnd(event);
  return (
    !!event.city &&
    (hasStarted || isHere) &&
    !!end &&
    now.getTime() < end.getTime() + NEXT_STOP_HOURS_AFTER_END * HOUR_MS
  );
}
