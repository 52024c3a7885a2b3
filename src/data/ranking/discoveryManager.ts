import { backendClient, isBackendEnabled } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { withKmUnit } from '../../core/text/numbers';
import { DAY_MS } from '../../core/time/time';
import { LocationService } from '../../device/place/locationService';
import { normalizeEvents } from '../events/normalizeEvent';
import { queryKey } from '../kit/cacheKeys';
import { cachedRead, QueryCache } from '../kit/queryCache';
import { orQuotaReached } from '../kit/refusal';
import type { Event, RpcResult } from '../records';
import { geoProximityScore, sortByScore, trendScore } from './eventScore';

export type NearbyEvent = Event & { dist_km?: number; distance_km?: number; _discovery_score?: number };
export type NearbyPerson = RpcResult<'get_safe_nearby_ravazu'>[number];
/** How far away somebody is: the backend tells steps of 5 km. */
export const distanceText = (km: number) => (km > 5 ? withKmUnit(km) : 'under 5 km');
export type PersonMatch = RpcResult<'search_people'>[number];
export type SuggestedPerson = RpcResult<'suggested_follows'>[number];
export type PastVisitor = RpcResult<'who_was_there'>[number];
export type Hotspot = RpcResult<'find_yolv_hotspots'>[number];

/** How somebody is described, and from which age to which; what isn't known of a person speaks for them. */
export type PersonFilter = Partial<Record<'gender' | 'hair_style' | 'body_type' | 'skin_tone', string>> & {
  /** In small letters; one of them is enough. */
  interests?: string[];
  ages?: number[];
};

interface KnownPeople {
  followedIds?: string[];
  crossedPathIds?: string[];
}

/** Near events of people one knows first; without such people the order stays, nearest first. */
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
  /** Undefined when they could not be read. */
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
   * People around the position that the app knows already; it asks for none. Undefined when they could not be read,
   * "enough" when the person has looked around in too many places today. `isNew` asks again: somebody may have gone into
   * hiding since.
   */
  async findNearbyRavazu(
    userId: string,
    radiusKm = 10,
    { isNew = false, looks }: { isNew?: boolean; looks?: PersonFilter } = {},
  ): Promise<NearbyPerson[] | 'enough' | undefined> {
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

  /** The highest Voru Scores first, of everybody or of those of such a name and looks; undefined when they could not be read. */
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

  /** Whom the person may want to follow, most mutuals first. */
  suggestRavazu: (userId: string, limit: number): Promise<SuggestedPerson[] | undefined> =>
    callRead('DiscoveryManager.suggestRavazu', () =>
      backendClient.rpc('suggested_follows', { p_user: userId, p_limit: limit }),
    ),

  /**
   * Who touched down within the window, the last who came first; undefined when that could not be read, "enough" when the
   * person has looked at other nights today.
   */
  whoWasThere: (from: Date, to: Date, venue = ''): Promise<PastVisitor[] | 'enough' | undefined> =>
    callRead('DiscoveryManager.whoWasThere', () =>
      orQuotaReached(
        backendClient.rpc('who_was_there', {
          p_from: from.toISOString(),
          p_to: to.toISOString(),
          p_venue: venue,
        }),
      ),
    ),

  /** When the person was at events in the last 30 days, in milliseconds; undefined when that could not be read. */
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
  /** Where today's and tomorrow's events draw most people. */
  findHotspots: (lat: number, lon: number, radiusKm = 10): Promise<Hotspot[]> =>
    callRead(
      'HotspotManager.findHotspots',
      () =>
        backendClient.rpc('find_yolv_hotspots', { user_lat: lat, user_lon: lon, radius_m: radiusKm * 1000 }),
      [],
    ),
};
