import { clockText, DAY, dateAt, eventEnd, eventStart, HOUR, likelyEnd, localDay } from '../core/time/time';
import { hasBegun, isOver } from '../data/events/eventHours';
import { isAmong, programmeKind } from '../data/events/eventKinds';
import type { CarpoolOffer } from '../data/events/night/lifts';
import type { Event } from '../data/records';
import type { EventSection } from '../shell/slots';
import { usualEnd } from './next/usualEnd';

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

export const hasStalls = isAmong(VENDOR_CATEGORIES);
/** Visitors see the leaderboard where the event's team can enter scores. */
export const hasTeams = (event: Event) => programmeKind(event).features.includes('judge_scores');

/** Guests post moments from the queue until a day after the end. */
export const takesMoments = (event: Event, now: Date) =>
  hasBegun(event, new Date(now.getTime() + 2 * HOUR)) && !isOver(event, new Date(now.getTime() - DAY));
/** Moments last a day, so the last one expires two days after the end. */
export const mayHaveMoments = (event: Event, now: Date) =>
  takesMoments(event, now) || takesMoments(event, new Date(now.getTime() - DAY));

/** Who leaves last still looks for the car. */
const HOURS_HOME = 6;
/** As long after the end as another party may start, and last. */
const HOURS_ON = 8;

/** From a camp site they drive on the morning after. */
const isFestival = (event: Event) => Number(eventEnd(event)) - Number(eventStart(event)) > 18 * HOUR;

/** Lifts are there until everybody is home again, also from a night that was called off. */
export function takesRiders(event: Event, now: Date) {
  const end = eventEnd(event);
  return !end || end.getTime() + (isFestival(event) ? 24 : HOURS_HOME) * HOUR > now.getTime();
}

type Drive = Pick<CarpoolOffer, 'created_at' | 'departure_time' | 'return_trip' | 'return_time'>;

/**
 * Whether a lift has driven for the last time. What is stored is the hour alone, on the day it was offered: it is the next
 * one from the morning before the event on, and may be the way home. On which day of a festival nobody knows.
 */
export function hasLeft(
  { created_at, departure_time, return_trip, return_time }: Drive,
  event: Event,
  now: Date,
) {
  const start = eventStart(event);
  const drives = return_trip ? return_time : departure_time;
  if (!start || !drives || isFestival(event)) return false;
  const from = new Date(
    Math.max(
      Date.parse(created_at),
      Number(start) - (return_trip ? 0 : 12 * HOUR),
      Number(likelyEnd(event)) - (24 - HOURS_HOME) * HOUR,
    ),
  );
  const at = dateAt(localDay(from), clockText(drives));
  return !!at && Number(at) + (at < from ? DAY : 0) < Number(now);
}

/** From the start on people wonder where to go next, and whoever is there already does too. */
export function asksForMore({ event, hasStarted, isHere }: EventSection, now: Date) {
  const end = usualEnd(event);
  return !!event.city && (hasStarted || isHere) && !!end && now.getTime() < end.getTime() + HOURS_ON * HOUR;
}
