import { GeoUtils } from '../../core/geo';
import { weekdayOf } from '../../core/time/time';
import { addWeight, cosineSim, type DeepProfile, normalizeWeights } from './tasteProfile';

/** Event fields that `routeScore` uses. */
interface RoutableEvent {
  category?: string | null;
  categories?: string[] | null;
  event_date?: string | null;
  event_time?: string | null;
  recurrence_type?: string | null;
  recurrence_days?: number[] | null;
  price_min?: number | null;
  lat?: number | null;
  lon?: number | null;
  city?: string | null;
  going?: number | null;
  host_integrity?: number | null;
}

type Taste = Partial<DeepProfile>;

interface RouteScore {
  route_score: number;
  route_reason: string;
  cat_score: number;
  temporal_score: number;
  price_score: number;
  location_score: number;
  social_score: number;
  trust_score: number;
}

function categoryScore(event: RoutableEvent, taste: Taste) {
  const weights = new Map<string, number>();
  addWeight(weights, event.category, 1);
  for (const category of event.categories ?? []) addWeight(weights, category, 0.6);
  return cosineSim(normalizeWeights(weights), taste.category_vector ?? {});
}

/** Weights of the hours around the start time. */
const HOUR_WEIGHTS: [shift: number, weight: number][] = [
  [-1, 0.4],
  [0, 1],
  [1, 0.7],
  [2, 0.4],
];

export function hourWeights(eventTime: string | null | undefined): number[] {
  const weights = Array<number>(24).fill(0);
  const hour = Number.parseInt(eventTime ?? '', 10);
  if (hour >= 0 && hour < 24)
    for (const [shift, weight] of HOUR_WEIGHTS) weights[(hour + shift + 24) % 24] = weight;
  return weights;
}

function dayWeights({ event_date, recurrence_type, recurrence_days }: RoutableEvent): number[] {
  const weights = Array<number>(7).fill(0);
  const day = weekdayOf(event_date ?? '');
  if (Number.isNaN(day)) return weights;
  weights[day] = 1;
  if (recurrence_type === 'weekly') for (const weekday of recurrence_days ?? []) weights[weekday] = 1;
  return weights;
}

const overlap = (weights: number[], buckets: number[] | undefined) =>
  weights.reduce((sum, weight, index) => sum + weight * (buckets?.[index] ?? 1 / weights.length), 0);

function priceScore(price: number, { price_ceiling: ceiling = 200, avg_spend = 0 }: Taste) {
  if (price > ceiling) return Math.max(0, 1 - (price - ceiling) / ceiling);
  return price ? 1 : Math.min(1, 1 + 0.2 * (1 - avg_spend / 500));
}

function locationScore(event: RoutableEvent, taste: Taste) {
  const { home_lat, home_lon, avg_distance_km, preferred_cities } = taste;
  if (event.lat && event.lon && home_lat && home_lon) {
    const distance = GeoUtils.getDistance(event.lat, event.lon, home_lat, home_lon);
    return Math.exp(-0.5 * (distance / (1.5 * (avg_distance_km || 15))) ** 2);
  }
  return event.city && preferred_cities?.includes(event.city) ? 0.9 : 0.5;
}

function socialScore(going: number, { social_mode = 'mixed', avg_group_size = 30 }: Taste) {
  if ((social_mode === 'small' && going < 30) || (social_mode === 'large' && going > 80)) return 1;
  return social_mode === 'mixed' ? 0.75 : Math.max(0.2, 1 - Math.abs(going - avg_group_size) / 100);
}

export function buildRouteReason(category: number, temporal: number, location: number, taste: Taste): string {
  const reasons = [
    category > 0.6 && 'strong category match',
    category > 0.3 && category <= 0.6 && 'category overlap',
    temporal > 0.5 && 'matches typical active hours',
    location > 0.7 && 'within usual travel radius',
    (taste.completion_rate ?? 0) > 0.7 && 'high-intent attendee',
    (taste.engagement_velocity ?? 1) > 1.3 && 'trending engagement',
  ].filter(Boolean);
  return reasons.join(', ') || 'general interest signal';
}

/**
 * Returns how well an event suits a taste profile. Must match the database function
 * `app.match_taste_profiles`, which routes new events.
 */
export function routeScore(event: RoutableEvent, taste: Taste): RouteScore {
  const cat_score = categoryScore(event, taste);
  const temporal_score =
    0.6 * overlap(hourWeights(event.event_time), taste.hour_buckets) +
    0.4 * overlap(dayWeights(event), taste.day_buckets);
  const price_score = priceScore(event.price_min ?? 0, taste);
  const location_score = locationScore(event, taste);
  const social_score = socialScore(event.going ?? 20, taste);
  const integrity = event.host_integrity ?? 70;
  const threshold = taste.host_trust_threshold ?? 50;
  const trust_score = integrity >= threshold ? 1 : integrity / threshold;
  const baseScore =
    0.35 * cat_score +
    0.25 * temporal_score +
    0.15 * price_score +
    0.15 * location_score +
    0.05 * social_score +
    0.05 * trust_score;
  const intent = 0.7 + 0.6 * (taste.completion_rate || 0.5);
  const momentum = Math.min(1.3, 0.85 + 0.15 * (taste.engagement_velocity || 1));
  return {
    route_score: Math.min(1, baseScore * intent * momentum),
    route_reason: buildRouteReason(cat_score, temporal_score, location_score, taste),
    cat_score,
    temporal_score,
    price_score,
    location_score,
    social_score,
    trust_score,
  };
}
