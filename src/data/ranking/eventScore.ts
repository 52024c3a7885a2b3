import { GeoUtils } from '../../core/geo';
import { DEFAULT_EVENT_TIME, HOUR_MS, instantAt } from '../../core/time/time';

/** Event fields used for scoring. Missing numbers count as 0. */
export interface ScorableEvent {
  created_at?: string | null;
  vibe_count?: number | null;
  going?: number | null;
  event_date?: string | null;
  event_time?: string | null;
  lat?: number | null;
  lon?: number | null;
  category?: string | null;
  author_id?: string | null;
  by_newcomer?: boolean | null;
  price?: unknown;
  profiles?: { social_integrity_score?: number | null; is_verified?: boolean | null } | null;
}

export interface ScoreOptions {
  /** Most important first. */
  userInterests?: readonly string[] | null;
  followedIds?: readonly string[] | null;
  userLat?: number | null;
  userLon?: number | null;
  crossedPathIds?: readonly string[] | null;
  now?: number;
}

const RELATED_INTERESTS: Partial<Record<string, string[]>> = {
  Music: ['Music', 'Nightlife', 'Entertainment'],
  Art: ['Art', 'Culture', 'Photography'],
  Tech: ['Tech', 'Business', 'Innovation'],
  Fashion: ['Fashion', 'Lifestyle', 'Art'],
  Nightlife: ['Nightlife', 'Music', 'Social'],
  Food: ['Food', 'Social', 'Culture'],
  Sports: ['Sports', 'Fitness', 'Outdoor'],
  Social: ['Social', 'Networking', 'Community'],
  Business: ['Business', 'Tech', 'Networking'],
};

/** Returns the lower bound of the Wilson interval: a ratio that is reliable even for small numbers. */
export function wilsonLowerBound(positive: number, total: number, z = 1.96): number {
  if (total === 0) return 0;
  const p = positive / total;
  const spread = z * Math.sqrt((p * (1 - p) + z ** 2 / (4 * total)) / total);
  return (p + z ** 2 / (2 * total) - spread) / (1 + z ** 2 / total);
}

export const expDecay = (value: number, t: number, k = 0.08) => value * Math.exp(-k * t);

export const gaussianPeak = (x: number, centre = 20, width = 18) =>
  Math.exp(-((x - centre) ** 2) / (2 * width ** 2));

export const geoProximityScore = (distanceKm: number, scale = 8) => 1 / (1 + distanceKm ** 2 / scale ** 2);

export const logCompress = (x: number, k = 10) => k * Math.log(1 + x);

export function engagementMomentum(engagement: number, ageHours: number): number {
  if (ageHours < 0.1) return logCompress(engagement, 8);
  const rate = engagement / ageHours;
  return 3 * rate + (12 * rate) / Math.max(1, ageHours);
}

/** Returns the score of a category. Earlier interests count more; names must match exactly. */
export function interestAffinityScore(
  category: string | null | undefined,
  interests: readonly string[] | null | undefined,
): number {
  if (!category || !interests) return 0;
  return interests.reduce((sum, interest, index) => {
    const related = Object.hasOwn(RELATED_INTERESTS, interest) ? RELATED_INTERESTS[interest] : [];
    const points = interest === category ? 30 : related?.includes(category) ? 12 : 0;
    return sum + points / (index + 1);
  }, 0);
}

const toCount = (value: unknown) => Number(value) || 0;
/**
 * Returns the number of likes and RSVPs; 0 for events of new accounts, which are easy to create and could
 * like their own posts.
 */
const engagementOf = ({ vibe_count, going, by_newcomer }: ScorableEvent) =>
  by_newcomer ? 0 : toCount(vibe_count) + toCount(going);
const ageInHours = ({ created_at }: ScorableEvent, now: number) =>
  Math.max(0.01, (now - new Date(created_at ?? now).getTime()) / HOUR_MS);

/**
 * Returns the highest score for events about 20 hours ahead, with a bonus for those that start within six
 * hours.
 */
function timingScore({ event_date, event_time }: ScorableEvent, now: number) {
  const start = event_date && instantAt(event_date, event_time || DEFAULT_EVENT_TIME);
  if (!start) return 0;
  const hours = (start.getTime() - now) / HOUR_MS;
  if (hours < -2 || hours > 168) return 0;
  return gaussianPeak(hours) * 35 + (hours > 0 && hours < 6 ? 20 : 0);
}

function proximityScore({ lat, lon }: ScorableEvent, { userLat, userLon }: ScoreOptions) {
  if (!lat || !lon || !userLat || !userLon) return 0;
  return geoProximityScore(GeoUtils.getDistance(userLat, userLon, lat, lon)) * 25;
}

function socialScore({ author_id, vibe_count }: ScorableEvent, options: ScoreOptions) {
  if (!author_id) return 0;
  const follows = options.followedIds?.includes(author_id);
  return (
    (follows ? 28 : 0) +
    (options.crossedPathIds?.includes(author_id) ? 22 : 0) +
    (follows && toCount(vibe_count) > 10 ? 8 : 0)
  );
}

/** Returns how well an event suits a user now. */
export function eventScore(event: ScorableEvent, options: ScoreOptions = {}): number {
  const { now = Date.now() } = options;
  const age = ageInHours(event, now);
  const engagement = engagementOf(event);
  const trust = Math.min(toCount(event.profiles?.social_integrity_score) || 50, 200) / 200;
  const points =
    wilsonLowerBound(engagement, Math.max(3 * engagement, 10)) * 80 +
    (age < 48 ? engagementMomentum(engagement, age) : 0) +
    expDecay(25, age) +
    timingScore(event, now) +
    proximityScore(event, options) +
    interestAffinityScore(event.category, options.userInterests) +
    socialScore(event, options) +
    (event.price ? 0 : 5) +
    (event.profiles?.is_verified === true ? 6 : 0) +
    logCompress(engagement, 6);
  return points * (0.8 + 0.6 * trust);
}

/** Returns the popularity of an event, independent of the viewer. */
export function trendScore(event: ScorableEvent, now = Date.now()): number {
  const age = ageInHours(event, now);
  const engagement = engagementOf(event);
  return (
    wilsonLowerBound(engagement, Math.max(3 * engagement, 10)) * 100 +
    (age < 72 ? engagementMomentum(engagement, age) : 0) +
    expDecay(20, age, 0.05)
  );
}

/** Sorts items by score, highest first. Ties keep their order. */
export const sortByScore = <T>(items: readonly T[], score: (item: T) => number): T[] =>
  items
    .map((item) => ({ item, score: score(item) }))
    .sort((a, b) => b.score - a.score)
    .map(({ item }) => item);

export const reRank = <T extends ScorableEvent>(events: readonly T[], options?: ScoreOptions): T[] =>
  sortByScore(events, (event) => eventScore(event, options));
