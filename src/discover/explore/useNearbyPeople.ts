import { useRead } from '../../data/kit/useRead';
import { isOnline } from '../../data/people/isOnline';
import { UserManager } from '../../data/people/userManager';
import { DiscoveryManager, type NearbyPerson } from '../../data/ranking/discoveryManager';
import { useExploreContext } from './exploreContext';

export const NEARBY_PEOPLE_KM = 25;
const MAX_MATCH_KM = 10;

export interface MatchingPerson extends NearbyPerson {
  /** In percent. */
  matchScore: number;
  overlap: string[];
}

/** Returns online people the viewer follows, or all people nearby if there are none. */
export function pickNearbyPeople(people: NearbyPerson[], followedIds: readonly string[], now: Date) {
  const followed = new Set(followedIds);
  const followedOnline = people.filter((person) => followed.has(person.id) && isOnline(person, now));
  return followedOnline.length ? followedOnline : people;
}

export const matchingPeopleOf = (people: NearbyPerson[]): MatchingPerson[] =>
  people
    .filter(({ distance_km }) => distance_km <= MAX_MATCH_KM)
    .map((person) => ({
      ...person,
      matchScore: Math.min(99, Math.round((person.vibe_score || 0) / 10)),
      overlap: (person.interests ?? []).slice(0, 3),
    }))
    .filter(({ matchScore }) => matchScore > 0);

/**
 * Returns people nearby and the ids of followed people, undefined while loading, or null after an error.
 * Without a position, both lists are empty.
 */
export function useNearbyPeople() {
  const { userId, place, refreshKey } = useExploreContext();
  const { value, state } = useRead(
    `${userId} ${place?.lat} ${place?.lon}`,
    async () => {
      if (!userId || !place) return { people: [], followedIds: [] };
      const [people, followedIds] = await Promise.all([
        DiscoveryManager.findNearbyRavazu(userId, NEARBY_PEOPLE_KM),
        UserManager.getFollowedIds(userId),
      ]);
      return people && { people: people === 'quotaReached' ? [] : people, followedIds };
    },
    String(refreshKey),
  );
  return value ?? (state === 'error' ? null : undefined);
}
