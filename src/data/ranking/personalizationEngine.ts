import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { DAY_MS } from '../../core/time/time';
import { flushEventViews, recordEventView } from '../events/eventViews';
import { computeNextOccurrence, generateOccurrences } from '../events/occurrences';
import { followSeries, getSeriesFollowers, isFollowingSeries, unfollowSeries } from '../events/seriesFollows';
import type { EventAudience } from '../records';
import { audienceCriteria, describeTargetReason } from './audienceMatch';
import { generatePersonalCalendar } from './personalCalendar';
import { applyPersonalisedBoost, collaborativeScores } from './personalisedBoost';
import { buildRouteReason } from './routeScore';
import { buildDeepProfile, type DeepProfile, type TasteActivity } from './tasteProfile';

export {
  applyPersonalisedBoost,
  buildRouteReason,
  collaborativeScores,
  computeNextOccurrence,
  describeTargetReason,
  flushEventViews,
  followSeries,
  generateOccurrences,
  generatePersonalCalendar,
  getSeriesFollowers,
  isFollowingSeries,
  recordEventView,
  unfollowSeries,
};

const CATEGORY_FIELDS = 'category, categories';

/** Returns the user's activity of the last 90 days; undefined if one of the requests fails. */
async function readActivity(userId: string, now: Date): Promise<TasteActivity | undefined> {
  const since = new Date(now.getTime() - 90 * DAY_MS).toISOString();
  const recent = (
    table: 'event_rsvps' | 'event_vibes' | 'event_checkins' | 'saved_events',
    columns: string,
    limit: number,
  ) =>
    callRead(`deepProfile.${table}`, () =>
      backendClient
        .from(table as 'event_rsvps')
        .select(columns)
        .eq('user_id', userId)
        .gte('created_at', since)
        .order('created_at', { ascending: false })
        .limit(limit),
    );
  const read = await Promise.all([
    recent(
      'event_rsvps',
      `status, created_at, events(${CATEGORY_FIELDS}, price_min, event_date, going)`,
      200,
    ),
    recent('event_vibes', `created_at, events(${CATEGORY_FIELDS})`, 300),
    recent('event_checkins', 'created_at, events(category, city, lat, lon)', 200),
    recent('saved_events', `events(${CATEGORY_FIELDS})`, 100),
    callRead('deepProfile.views', () =>
      backendClient
        .from('event_views')
        .select(`dwell_ms, opened, events(${CATEGORY_FIELDS})`)
        .eq('user_id', userId)
        .order('updated_at', { ascending: false })
        .limit(300),
    ),
    callRead('deepProfile.profile', () =>
      backendClient.rpc('my_profile').select('id, lat, lon, interests').eq('id', userId).maybeSingle(),
    ),
  ]);
  if (read.includes(undefined)) return undefined;
  const [rsvps, vibes, visits, saved, views, profile] = read;
  return { rsvps, vibes, visits, saved, views, profile } as unknown as TasteActivity;
}

/**
 * Calculates the signed-in user's taste profile and stores it. Returns null if a request fails: the stored
 * profile is better than an incomplete one.
 */
export async function computeUserDeepProfile(
  userId: string | null | undefined,
  now = new Date(),
): Promise<DeepProfile | null> {
  const activity = userId && (await readActivity(userId, now));
  if (!activity) return null;
  const profile = buildDeepProfile(userId, activity, now);
  const isStored = await callWrite(
    'computeUserDeepProfile',
    () => backendClient.from('user_deep_profile').upsert(profile),
    { attempts: 1 },
  );
  return isStored ? profile : null;
}

const route = async (eventId: string, kind: 'taste' | 'audience', limit: number) =>
  (await callRead(`routeEvent.${kind}`, () =>
    backendClient.rpc('route_event', { p_event_id: eventId, p_kind: kind, p_limit: limit }),
  )) ?? 0;

/** Routes one of the user's events to people with a matching taste. Returns their approximate number. */
export const routeRecurringEvent = async (
  eventId: string | null | undefined,
  event: object | null | undefined,
  limit = 500,
): Promise<number | undefined> =>
  eventId && event ? (await route(eventId, 'taste', limit)) || undefined : undefined;

/**
 * Routes one of the user's events to its stored target audience. Returns the approximate number of people.
 */
export const routeTargetedEvent = async (
  eventId: string | null | undefined,
  audience: EventAudience | null | undefined,
  _origin: { lat?: number | null; lon?: number | null } = {},
  limit = 5000,
): Promise<number> =>
  eventId && audience && audienceCriteria(audience).length ? route(eventId, 'audience', limit) : 0;

export default {
  recordEventView,
  flushEventViews,
  computeUserDeepProfile,
  routeRecurringEvent,
  routeTargetedEvent,
  applyPersonalisedBoost,
  collaborativeScores,
  generatePersonalCalendar,
  computeNextOccurrence,
  generateOccurrences,
  followSeries,
  unfollowSeries,
  isFollowingSeries,
  getSeriesFollowers,
};
