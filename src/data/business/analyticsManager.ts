import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { weekdayName } from '../../core/time/dates';
import { DAY_MS, localDay, toLocalClock } from '../../core/time/time';
import { queryKey } from '../kit/cacheKeys';
import { cachedRead } from '../kit/queryCache';
import { readAll } from '../kit/readAll';
import type { Row } from '../records';

export interface ProfileStats {
  yolvCount: number;
  savedCount: number;
  vibeCount: number;
  touchDownCount: number;
  followerCount: number;
  /** 0 for other people's profiles. */
  followingCount: number;
}

export interface EventStats {
  vibes: number;
  going: number;
  maybe: number;
  notGoing: number;
  touchDowns: number;
  echoes: number;
  /** Touch Downs divided by all RSVPs, in percent. */
  conversionRate: number;
}

type Booking = Pick<Row<'service_bookings'>, 'amount_cents' | 'status' | 'created_at'> & {
  paid_at?: string | null;
  completed_at?: string | null;
};
type Review = Pick<Row<'service_reviews'>, 'id' | 'rating' | 'comment' | 'created_at'> & {
  reviewer: { username: string } | null;
};

const MAX_ROWS = 10_000;
const NO_STATS: ProfileStats = {
  yolvCount: 0,
  savedCount: 0,
  vibeCount: 0,
  touchDownCount: 0,
  followerCount: 0,
  followingCount: 0,
};
const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);

/** Returns the prices of the jobs finished on each of the last 7 days, ending with today. */
export function earningsChart(completed: Booking[], now = new Date()) {
  return Array.from({ length: 7 }, (_, index) => {
    const day = new Date(now.getTime() - (6 - index) * DAY_MS);
    const tick = weekdayName(localDay(day)).slice(0, 2);
    const earned = completed.filter(
      ({ completed_at, created_at }) => localDay(completed_at ?? created_at) === localDay(day),
    );
    return { tick, value: sum(earned.map(({ amount_cents }) => amount_cents)) / 100 };
  });
}

/** Counts timestamps per weekday, Monday first. */
export function countPerWeekday(moments: string[]): number[] {
  const week = Array<number>(7).fill(0);
  for (const moment of moments) week[(toLocalClock(moment).getUTCDay() + 6) % 7]++;
  return week;
}

export function providerStats(
  bookings: Booking[],
  reviews: Review[],
  node: Pick<Row<'service_nodes'>, 'service_type' | 'available' | 'is_complete'> | null,
  now = new Date(),
) {
  const completed = bookings.filter(({ status }) => status === 'completed');
  const mean = reviews.length ? sum(reviews.map(({ rating }) => rating)) / reviews.length : 0;
  return {
    totalEarnings: sum(completed.map(({ amount_cents }) => amount_cents)) / 100,
    totalBookings: bookings.length,
    completedCount: completed.length,
    /** Whether every completed booking was paid through the app. */
    isPaid: completed.length > 0 && completed.every(({ paid_at }) => paid_at),
    avgRating: mean.toFixed(1),
    reviewCount: reviews.length,
    recentReviews: reviews
      .slice(0, 5)
      .map(({ reviewer, ...review }) => ({ ...review, username: reviewer?.username ?? null })),
    earningsChart: earningsChart(completed, now),
    serviceType: node?.service_type || 'General',
    isAvailable: node?.available ?? false,
    /** Whether the service type and the prices are set. The marketplace hides incomplete offers. */
    isSetUp: node?.is_complete ?? false,
  };
}

export type ProviderStats = ReturnType<typeof providerStats>;

async function readProfileStats(userId: string): Promise<ProfileStats | undefined> {
  const counts = (await callRead('AnalyticsManager.getProfileStats', () =>
    backendClient.rpc('profile_counts', { p_user_id: userId }),
  )) as Record<string, number> | null | undefined;
  if (!counts) return undefined;
  const { events, saved, vibes, touchdowns, followers, following } = counts;
  return {
    yolvCount: events,
    savedCount: saved,
    vibeCount: vibes,
    touchDownCount: touchdowns,
    followerCount: followers,
    followingCount: following,
  };
}

async function readEventStats(eventId: string): Promise<EventStats | undefined> {
  const counts = (await callRead('AnalyticsManager.getEventStats', () =>
    backendClient.rpc('event_counts', { p_event_id: eventId }),
  )) as Record<string, number> | null | undefined;
  if (!counts) return undefined;
  const { vibes, going, maybe, not_going: notGoing, touchdowns: touchDowns, echoes } = counts;
  const rsvpCount = going + maybe + notGoing;
  const conversionRate = rsvpCount ? Math.round((touchDowns / rsvpCount) * 100) : 0;
  return { vibes, going, maybe, notGoing, touchDowns, echoes, conversionRate };
}

async function readProviderStats(providerId: string): Promise<ProviderStats | undefined> {
  const [bookings, reviews, node] = await Promise.all([
    readAll('AnalyticsManager.bookings', MAX_ROWS, (from, to) =>
      backendClient
        .rpc('my_bookings') // reading the table would omit bookings with users who have blocked the provider
        .select('id, provider_id, amount_cents, status, created_at, completed_at, paid_at')
        .eq('provider_id', providerId)
        .order('created_at', { ascending: false })
        .order('id')
        .range(from, to),
    ),
    readAll('AnalyticsManager.reviews', MAX_ROWS, (from, to) =>
      backendClient
        .from('service_reviews')
        .select(
          'id, rating, comment, created_at, reviewer:profiles!service_reviews_reviewer_id_fkey(username)',
        )
        .eq('provider_id', providerId)
        .order('created_at', { ascending: false })
        .order('id')
        .range(from, to),
    ),
    callRead('AnalyticsManager.node', () =>
      backendClient
        .from('service_nodes')
        .select('service_type, available, is_complete')
        .eq('user_id', providerId)
        .maybeSingle(),
    ),
  ]);
  if (!bookings || !reviews || node === undefined) return undefined;
  return providerStats(bookings, reviews, node);
}

export const AnalyticsManager = {
  /** Returns the counts that the viewer may see; undefined if the request fails. */
  findProfileStats: (userId: string) =>
    cachedRead(queryKey('profile_stats', userId), () => readProfileStats(userId)),

  /** Like `findProfileStats`, but returns zeros if the request fails. */
  getProfileStats: async (userId: string): Promise<ProfileStats> =>
    (await AnalyticsManager.findProfileStats(userId)) ?? NO_STATS,

  getEventStats: async (eventId: string) =>
    (await cachedRead(queryKey('event_stats', eventId), () => readEventStats(eventId), 120_000)) ?? null,

  async getProviderStats(providerId: string | null | undefined): Promise<ProviderStats | null> {
    if (!providerId) return null;
    return (
      (await cachedRead(
        queryKey('provider_stats', providerId),
        () => readProviderStats(providerId),
        60_000,
      )) ?? null
    );
  },

  /** Counts the events that the user posted in the last 7 days, per weekday. */
  async getWeeklyActivity(userId: string, now = new Date()): Promise<number[]> {
    const events = await callRead(
      'AnalyticsManager.getWeeklyActivity',
      () =>
        backendClient
          .from('events')
          .select('created_at')
          .eq('author_id', userId)
          .gte('created_at', new Date(now.getTime() - 7 * DAY_MS).toISOString())
          .limit(500),
      { fallback: [] },
    );
    return countPerWeekday(events.map(({ created_at }) => created_at));
  },
};
