import { GeoUtils, latLonOf } from '../../core/geo';
import { type EventTimes, eventStart, HOUR_MS } from '../../core/time/time';
import { estimatedEnd } from './estimatedEnd';

const MINUTE_MS = 60_000;
/** Earliest start of the next event, relative to the end of the current one. */
export const MIN_NEXT_START_MS = -45 * MINUTE_MS;
/** Latest start of the next event, relative to the end of the current one. */
export const MAX_NEXT_START_MS = 4 * HOUR_MS;

const MAX_DISTANCE_KM = 25;
const CLOSE_BY_KM = 5;
const MIN_CLOSER_KM = 10;
const FULL_SCORE_GUESTS = 100;
const MIN_BUZZING_GUESTS = 50;
const SCORE_WEIGHTS = { time: 0.45, distance: 0.3, popularity: 0.15, afterParty: 0.1 };
/** With an overlap of up to one hour, both events can be attended. */
const MAX_OVERLAP_MS = HOUR_MS;

/** Event properties the planner needs. */
export interface PlannerEvent extends EventTimes {
  id: string;
  title?: string | null;
  description?: string | null;
  category?: string | null;
  lat?: number | null;
  lon?: number | null;
  vibe_count?: number | null;
  going?: number | null;
}

export interface PlannerOptions {
  now?: number;
  /** Latitude of the origin for distances. `userLon` is its longitude. */
  userLat?: number | null;
  userLon?: number | null;
}

export interface NextStopSuggestion<E extends PlannerEvent = PlannerEvent> {
  event: E;
  /** 0 to 1. */
  score: number;
  distanceKm: number | null;
  reasons: string[];
}

export interface ClashVerdict<E extends PlannerEvent = PlannerEvent> {
  type: 'free' | 'both' | 'pick';
  reason: string;
  /** Set if both events can be attended, in this order. */
  order?: [E, E];
  /** Recommended event if only one can be attended. */
  pick?: E;
  /** Event that clashes with the recommended one. */
  alt?: E;
}

/** Returns the start in milliseconds, or NaN without a valid date. */
export const startMs = (event: EventTimes | null | undefined) => eventStart(event)?.getTime() ?? Number.NaN;
export const endMs = (event: EventTimes | null | undefined) => estimatedEnd(event)?.getTime() ?? Number.NaN;

export function haversineKm(lat1: unknown, lon1: unknown, lat2: unknown, lon2: unknown): number | null {
  const [from, to] = [latLonOf({ lat: lat1, lon: lon1 }), latLonOf({ lat: lat2, lon: lon2 })];
  return from && to && GeoUtils.getDistance(from.lat, from.lon, to.lat, to.lon);
}

/** Returns whether two events overlap. Back-to-back events don't. */
export const overlaps = (a: EventTimes, b: EventTimes) => startMs(a) < endMs(b) && startMs(b) < endMs(a);

const popularityOf = ({ vibe_count, going }: PlannerEvent) => Number(vibe_count) || Number(going) || 0;
const distanceKmTo = ({ lat, lon }: PlannerEvent, { userLat, userLon }: PlannerOptions) =>
  haversineKm(userLat, userLon, lat, lon);
const proximityScore = (km: number | null) => (km === null ? 0 : Math.max(0, 1 - km / MAX_DISTANCE_KM));

const AFTER_PARTY_WORDS = /after[\s-]?(party|move)|2nd\s?stop|continue|late night|afters\b/i;
const NIGHTLIFE_WORDS = /club|party|lounge|night ?life/i;
const isAfterpartyish = ({ title, description, category }: PlannerEvent) =>
  [title, description].some((text) => AFTER_PARTY_WORDS.test(text ?? '')) ||
  NIGHTLIFE_WORDS.test(category ?? '');

/** Scores how well an event follows the current one. Returns null if it doesn't. */
export function scoreNextStop<E extends PlannerEvent>(
  current: PlannerEvent,
  candidate: E | null | undefined,
  options: PlannerOptions = {},
): NextStopSuggestion<E> | null {
  const now = options.now ?? Date.now();
  if (!candidate || candidate.id === current.id) return null;
  const starts = startMs(candidate);
  const gap = starts - (endMs(current) || now);
  if (!(gap >= MIN_NEXT_START_MS && gap <= MAX_NEXT_START_MS) || endMs(candidate) < now) return null;

  const minutes = Math.abs(gap) / MINUTE_MS;
  const distanceKm = distanceKmTo(candidate, options);
  const popularity = popularityOf(candidate);
  const isAfterParty = isAfterpartyish(candidate);
  const score =
    Math.max(0, 1 - minutes / (MAX_NEXT_START_MS / MINUTE_MS)) * SCORE_WEIGHTS.time +
    proximityScore(distanceKm) * SCORE_WEIGHTS.distance +
    Math.min(1, popularity / FULL_SCORE_GUESTS) * SCORE_WEIGHTS.popularity +
    (isAfterParty ? SCORE_WEIGHTS.afterParty : 0);
  const reasons = [
    // An event that is already running doesn't "start".
    gap >= 0 && gap <= HOUR_MS && starts >= now && 'starts right after this one',
    distanceKm !== null && distanceKm <= CLOSE_BY_KM && 'close by',
    popularity >= MIN_BUZZING_GUESTS && 'buzzing right now',
    isAfterParty && 'after-party vibe',
  ].filter((reason) => reason !== false);
  return { event: candidate, score: Math.round(score * 100) / 100, distanceKm, reasons };
}

/** Returns the best next events, highest score first. */
export const suggestNextStops = <E extends PlannerEvent>(
  current: PlannerEvent,
  candidates: E[] = [],
  options: PlannerOptions = {},
  limit = 3,
) =>
  candidates
    .flatMap((candidate) => scoreNextStop(current, candidate, options) ?? [])
    .sort((a, b) => b.score - a.score)
    .slice(0, limit);

/** Returns the events that aren't over, sorted by start or end. */
const openEventsBy = <E extends PlannerEvent>(events: E[], now: number, timeOf: typeof startMs) =>
  events.filter((event) => startMs(event) && endMs(event) >= now).sort((a, b) => timeOf(a) - timeOf(b));

/** Returns whether the first two events can be attended in one night, or else which one to choose. */
export function resolveClashes<E extends PlannerEvent>(
  events: E[],
  options: PlannerOptions = {},
): ClashVerdict<E> {
  const [a, b] = openEventsBy(events, options.now ?? Date.now(), startMs);
  if (!a || !b) return { type: 'free', reason: 'No clashes — your night is wide open.' };
  if (!overlaps(a, b)) {
    return { type: 'both', order: [a, b], reason: 'Both fit — hit the first, then roll to the second.' };
  }
  if (startMs(b) >= endMs(a) - MAX_OVERLAP_MS) {
    return {
      type: 'both',
      order: [a, b],
      reason: 'Tight but doable — duck out of the first an hour in and catch the second.',
    };
  }
  const weight = (event: E) =>
    popularityOf(event) / FULL_SCORE_GUESTS + proximityScore(distanceKmTo(event, options));
  const [pick, alt] = weight(a) >= weight(b) ? [a, b] : [b, a];
  const km = distanceKmTo(pick, options);
  const reasons = [
    popularityOf(pick) > popularityOf(alt) && 'more people going',
    km !== null && km <= MIN_CLOSER_KM && 'closer to you',
  ].filter(Boolean);
  const reason = reasons.length
    ? `Go with "${pick.title}" — ${reasons.join(' and ')}.`
    : `Both clash; "${pick.title}" is the stronger call tonight.`;
  return { type: 'pick', pick, alt, reason };
}

/** Selects as many events as possible without overlaps. */
export function buildNightPlan<E extends PlannerEvent>(events: E[], { now }: { now: number }) {
  const plan: E[] = [];
  for (const event of openEventsBy(events, now, endMs)) {
    const last = plan.at(-1);
    if (!last || startMs(event) >= endMs(last)) plan.push(event);
  }
  return plan;
}

export default {
  startMs,
  endMs,
  haversineKm,
  overlaps,
  scoreNextStop,
  suggestNextStops,
  resolveClashes,
  buildNightPlan,
};
