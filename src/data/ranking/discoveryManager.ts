import { backendClient, isBackendEnabled } from '../../core/backend/backendClient';
import { callRead, refusalText } from '../../core/backend/requests';
import { withKmUnit } from '../../core/text/numbers';
import { DAY_MS } from '../../core/time/time';
import { LocationService } from '../../device/place/locationService';
import { normalizeEvents } from '../events/normalizeEvent';
import { queryKey } from '../kit/cacheKeys';
import { cachedRead, QueryCache } from '../kit/queryCache';
import type { Event, RpcResult } from '../records';
import { geoProximityScore, sortByScore, trendScore } from './eventScore';

/**
 * Returns "quotaReached" if the backend refuses a read because of its daily limit, so that this doesn't count
 * as a failure.
 */
async function orQuotaReached<A extends { error: unknown }>(
  request: PromiseLike<A>,
): Promise<A | 'quotaReached'> {
  const response = await request;
  return response.error && refusalText(response.error) ? 'quotaReached' : response;
}

export type NearbyEvent = Event & { dist_km?: number; distance_km?: number; _discovery_score?: number };
export type NearbyPerson = RpcResult<'get_safe_nearby_ravazu'>[number];
/** Formats the distance of a person. The backend rounds it to 5 km for privacy. */
export const personDistanceText = (km: number) => (km > 5 ? withKmUnit(km) : 'under 5 km');
export type PersonMatch = RpcResult<'search_people'>[number];
export type SuggestedPerson = RpcResult<'suggested_follows'>[number];
export type PastVisitor = RpcResult<'who_was_there'>[number];
export type Hotspot = RpcResult<'find_yolv_hotspots'>[number];

/** Appearance and age range. People with missing fields match too. */
export type PersonFilter = Partial<Record<'gender' | 'hair_style' | 'body_type' | 'skin_tone', string>> & {
  /** In lower case; one match is enough. */
  interests?: string[];
  ages?: number[];
};

interface KnownPeople {
  followedIds?: string[];
  crossedPathIds?: string[];
}

/** Sorts events of known people and nearby events first. Without known people, the order stays as it is. */
export function rankNearby(
  events: NearbyEvent[],
  { followedIds = [], crossedPathIds = [] }: KnownPeople = {},
): NearbyEvent[] {
  if (!followedIds.length && !crossedPathIds.length) return events;
  const scored = events.map((event) => {
    const relationScore = followedIds.includes(event.author_id)
      ? 35
      : crossedPathIds.includes(event.author_id)
        ? 22
        : 0;
    const distanceScore = geoProximityScore(event.dist_km || event.distance_km || 0) * 60;
    return { ...event, _discovery_score: distanceScore + relationScore + trendScore(event) * 0.4 };
  });
  return sortByScore(scored, (event) => event._discovery_score).slice(0, 20);
}

export const DiscoveryManager = {
  /** Returns events near a location; undefined if the request fails. */
  async findNearbyEvents(
    lat: number,
    lon: number,
    radiusKm = 25,
    social?: KnownPeople,
  ): Promise<NearbyEvent[] | undefined> {
    const read = async () => {
      const rows = await callRead('DiscoveryManager.findNearbyEvents', () =>
        backendClient.rpc('find_nearby_events', { lat, lon, radius_km: radiusKm, limit_count: 40 }),
      );
      return rows && normalizeEvents(rows as object[]);
    };
    const key = queryKey('nearby_events', Math.round(lat * 10), Math.round(lon * 10), radiusKm);
    const events = await cachedRead<NearbyEvent[]>(key, read);
    return events && rankNearby(events, social);
  },

  /**
   * Returns people near the last known position, without requesting a new one; undefined if the request
   * fails. Returns "quotaReached" if the user has searched too many places today. `isNew` skips the cache,
   * because people may have changed their privacy settings.
   */
  async findNearbyRavazu(
    userId: string,
    radiusKm = 10,
    { isNew = false, looks }: { isNew?: boolean; looks?: PersonFilter } = {},
  ): Promise<NearbyPerson[] | 'quotaReached' | undefined> {
    const position = LocationService.getCached();
    if (!isBackendEnabled || !position) return [];
    const key = queryKey('nearby_ravazu', userId, radiusKm, looks ? JSON.stringify(looks) : '');
    if (isNew) QueryCache.invalidate(key);
    const people = await cachedRead(key, () =>
      callRead('DiscoveryManager.findNearbyRavazu', () =>
        orQuotaReached(
          backendClient.rpc('get_safe_nearby_ravazu', {
            u_lat: position.lat,
            u_lon: position.lon,
            radius_km: radiusKm,
            p_looks: looks,
          }),
        ),
      ),
    );
    return people ?? undefined;
  },

  /**
   * Returns people with the highest Voru Scores, optionally filtered by name and appearance; undefined if the
   * request fails.
   */
  findRavazu: (
    mode: 'all' | 'online',
    name = '',
    limit = 100,
    from = 0,
    looks?: PersonFilter,
  ): Promise<PersonMatch[] | undefined> =>
    callRead('DiscoveryManager.findRavazu', () =>
      backendClient.rpc('search_people', {
        p_mode: mode,
        p_query: name,
        p_limit: limit,
        p_only_names: true,
        p_offset: from,
        p_looks: looks,
      }),
    ),

  /** Returns people to follow, most mutual contacts first. */
  suggestRavazu: (userId: string, limit: number): Promise<SuggestedPerson[] | undefined> =>
    callRead('DiscoveryManager.suggestRavazu', () =>
      backendClient.rpc('suggested_follows', { p_user: userId, p_limit: limit }),
    ),

  /**
   * Returns people who touched down within the time range, latest first; undefined if the request fails,
   * "quotaReached" if the daily limit is reached.
   */
  whoWasThere: (from: Date, to: Date, venue = ''): Promise<PastVisitor[] | 'quotaReached' | undefined> =>
    callRead('DiscoveryManager.whoWasThere', () =>
      orQuotaReached(
        backendClient.rpc('who_was_there', {
          p_from: from.toISOString(),
          p_to: to.toISOString(),
          p_venue: venue,
        }),
      ),
    ),

  /**
   * Returns the times of the user's events in the last 31 days, in milliseconds; undefined if the request
   * fails.
   */
  async ownNights(userId: string): Promise<number[] | undefined> {
    const stamps = await callRead('DiscoveryManager.ownNights', () =>
      backendClient
        .from('event_stamps')
        .select('touched_down_at, created_at')
        .eq('user_id', userId)
        .gte('created_at', new Date(Date.now() - 31 * DAY_MS).toISOString()),
    );
    // Guests who were only let in at the door have no Touch Down.
    return stamps?.map(({ touched_down_at, created_at }) => Date.parse(touched_down_at ?? created_at));
  },
};

export const HotspotManager = {
  /** Returns the locations with the most guests today and tomorrow. */
  findHotspots: (lat: number, lon: number, radiusKm = 10): Promise<Hotspot[]> =>
    callRead(
      'HotspotManager.findHotspots',
      () =>
        backendClient.rpc('find_yolv_hotspots', { user_lat: lat, user_lon: lon, radius_m: radiusKm * 1000 }),
      { fallback: [] },
    ),
};
