import { GeoUtils } from '../../core/geo';
import { DAY_MS, instantAt, toLocalClock } from '../../core/time/time';

export type Weights = Record<string, number>;

/** A user's taste, active hours and locations, calculated from their activity in the last 90 days. */
export interface DeepProfile {
  user_id: string;
  /** Share of activity per local hour. */
  hour_buckets: number[];
  /** Share of activity per weekday, Sunday first. */
  day_buckets: number[];
  category_vector: Weights;
  subcategory_vector: Weights;
  price_ceiling: number;
  price_floor: number;
  avg_spend: number;
  avg_distance_km: number;
  home_lat: number | null;
  home_lon: number | null;
  preferred_cities: string[];
  social_mode: 'small' | 'mixed' | 'large';
  avg_group_size: number;
  discovery_lag_days: number;
  completion_rate: number;
  rsvp_cancel_rate: number;
  avg_echo_sentiment: number;
  trend_sensitivity: number;
  host_trust_threshold: number;
  days_since_last_visit: number;
  engagement_velocity: number;
  cohort_tags: string[];
  profile_confidence: number;
  last_computed: string;
  updated_at: string;
}

interface CategorizedEvent {
  category?: string | null;
  categories?: string[] | null;
}
interface DatedActivity<E> {
  created_at: string;
  events: E | null;
}

export interface TasteActivity {
  rsvps: (DatedActivity<
    CategorizedEvent & { price_min?: number | null; event_date?: string | null; going?: number | null }
  > & {
    status: string;
  })[];
  vibes: DatedActivity<CategorizedEvent>[];
  /** Door check-ins. */
  visits: DatedActivity<{
    category?: string | null;
    city?: string | null;
    lat?: number | null;
    lon?: number | null;
  }>[];
  saved: { events: CategorizedEvent | null }[];
  views: { dwell_ms: number; opened: boolean; events: CategorizedEvent | null }[];
  profile: { lat?: number | null; lon?: number | null; interests?: string[] | null } | null;
}

/** Returns the cosine similarity of two weight vectors, from 0 to 1. */
export function cosineSim(a: Weights, b: Weights): number {
  const norm = (weights: Weights) => Math.hypot(...Object.values(weights));
  const dot = Object.entries(a).reduce((sum, [key, weight]) => sum + weight * (b[key] ?? 0), 0);
  return dot / (norm(a) * norm(b)) || 0;
}

export function softmax(values: number[]): number[] {
  const highest = Math.max(...values);
  const terms = values.map((value) => Math.exp(value - highest));
  const sum = terms.reduce((total, term) => total + term, 0);
  return terms.map((term) => term / sum);
}

const mean = (values: number[], otherwise: number) =>
  values.length ? values.reduce((sum, value) => sum + value, 0) / values.length : otherwise;

/** Scales weights so that their sum is 1. */
export function normalizeWeights(weights: Map<string, number>): Weights {
  const sum = [...weights.values()].reduce((total, weight) => total + weight, 0) || 1;
  return Object.fromEntries([...weights].map(([key, weight]) => [key, weight / sum]));
}

export const addWeight = (weights: Map<string, number>, key: string | null | undefined, weight: number) => {
  if (key) weights.set(key, (weights.get(key) ?? 0) + weight);
};

function categoryVectors({ rsvps, vibes, visits, saved, views, profile }: TasteActivity) {
  const main = new Map<string, number>();
  const subcategoryWeights = new Map<string, number>();
  const like = (event: CategorizedEvent | null, weight: number) => {
    addWeight(main, event?.category, weight);
    for (const category of event?.categories ?? []) addWeight(subcategoryWeights, category, 0.8 * weight);
  };
  for (const { events } of visits) like(events, 4);
  for (const { events, status } of rsvps) if (status === 'going') like(events, 2);
  for (const { events } of vibes) like(events, 1.5);
  for (const { events } of saved) like(events, 1);
  for (const { events, dwell_ms, opened } of views) {
    const weight = Math.min(2.5, Math.log10(1 + dwell_ms / 1000)) + (opened ? 0.8 : 0);
    if (weight > 0) like(events, weight);
  }
  for (const interest of profile?.interests ?? []) addWeight(main, interest, 0.5);
  return {
    category_vector: normalizeWeights(main),
    subcategory_vector: normalizeWeights(subcategoryWeights),
  };
}

function activeTimes({ rsvps, vibes, visits }: TasteActivity) {
  const hours = Array<number>(24).fill(0);
  const days = Array<number>(7).fill(0);
  for (const { created_at } of [...visits, ...rsvps.filter(({ status }) => status === 'going'), ...vibes]) {
    const time = toLocalClock(created_at);
    hours[time.getUTCHours()]++;
    days[time.getUTCDay()]++;
  }
  return { hour_buckets: softmax(hours), day_buckets: softmax(days) };
}

function favouriteCities({ visits }: TasteActivity) {
  const cities = new Map<string, number>();
  for (const { events } of visits) addWeight(cities, events?.city, 1);
  return [...cities]
    .sort(([, a], [, b]) => b - a)
    .slice(0, 5)
    .map(([city]) => city);
}

type TasteStats = Omit<DeepProfile, 'cohort_tags'>;

function cohortTags({ category_vector: likes, ...stats }: TasteStats) {
  const exceeds = (min: number, ...categories: string[]) =>
    categories.some((category) => (likes[category] ?? 0) > min);
  const tags: [tag: string, holds: boolean][] = [
    ['nightlife_junkie', exceeds(0.2, 'music', 'nightlife')],
    ['wellness_seeker', exceeds(0.15, 'wellness', 'fitness')],
    ['culture_vulture', exceeds(0.15, 'art', 'culture')],
    ['foodie', exceeds(0.2, 'food') || exceeds(0.15, 'market')],
    ['networker', exceeds(0.15, 'biz', 'networking')],
    ['explorer', stats.avg_distance_km > 25],
    ['premium_spender', stats.price_ceiling > 300],
    ['high_intent', stats.completion_rate > 0.8],
    ['rising_star', stats.engagement_velocity > 1.5],
    ['niche_hunter', stats.trend_sensitivity > 0.7],
  ];
  return tags.filter(([, holds]) => holds).map(([tag]) => tag);
}

export function buildDeepProfile(userId: string, activity: TasteActivity, now = new Date()): DeepProfile {
  const { rsvps, vibes, visits, profile } = activity;
  const home = { lat: profile?.lat ?? null, lon: profile?.lon ?? null };
  const answered = rsvps.flatMap(({ events }) => events ?? []);
  const prices = answered.map(({ price_min }) => Number(price_min) || 0).filter((price) => price > 0);
  const groups = answered.map(({ going }) => going ?? 0).filter((going) => going > 0);
  const distances = visits.flatMap(({ events }) =>
    home.lat !== null && home.lon !== null && events?.lat && events.lon
      ? GeoUtils.getDistance(home.lat, home.lon, events.lat, events.lon)
      : [],
  );
  const lags = rsvps.flatMap(({ created_at, events }) => {
    const day = events?.event_date && instantAt(events.event_date);
    return day ? Math.max(0, (day.getTime() - new Date(created_at).getTime()) / DAY_MS) : [];
  });
  const going = rsvps.filter(({ status }) => status === 'going').length;
  const recent = rsvps.filter(
    ({ created_at }) => now.getTime() - new Date(created_at).getTime() <= 30 * DAY_MS,
  );
  const avg_group_size = mean(groups, 30);
  const completion_rate = going ? Math.min(1, visits.length / going) : 0.5;
  const stats: TasteStats = {
    user_id: userId,
    ...activeTimes(activity),
    ...categoryVectors(activity),
    price_ceiling: prices.length ? Math.round(1.2 * Math.max(...prices)) : 200,
    price_floor: 0,
    avg_spend: mean(prices, 0),
    avg_distance_km: mean(distances, 15),
    home_lat: home.lat,
    home_lon: home.lon,
    preferred_cities: favouriteCities(activity),
    social_mode: avg_group_size < 15 ? 'small' : avg_group_size < 60 ? 'mixed' : 'large',
    avg_group_size,
    discovery_lag_days: mean(lags, 5),
    completion_rate,
    rsvp_cancel_rate: going ? 1 - completion_rate : 0.1,
    avg_echo_sentiment: 0.7,
    trend_sensitivity: groups.length ? 1 - Math.min(1, avg_group_size / 200) : 0.5,
    host_trust_threshold: 50,
    days_since_last_visit: 0,
    engagement_velocity: rsvps.length ? recent.length / 30 / (rsvps.length / 90) : 1,
    profile_confidence: Math.min(1, (rsvps.length + 2 * visits.length + 0.5 * vibes.length) / 100),
    last_computed: now.toISOString(),
    updated_at: now.toISOString(),
  };
  return { ...stats, cohort_tags: cohortTags(stats) };
}
