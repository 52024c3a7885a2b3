import { useRead } from '../../data/kit/useRead';
import { isOnline } from '../../data/people/isOnline';
import { UserManager } from '../../data/people/userManager';
import { DiscoveryManager, type NearbyPerson } from '../../data/ranking/discoveryManager';
import { useExploreShared } from './exploreContext';

export const AROUND_KM = 25;
const MATCH_KM = 10;

export interface Match extends NearbyPerson {
  /** In percent. */
  matchScore: number;
  overlap: string[];
}

/** Those whom the viewer follows and who are online; everybody around when there are none. */
export function nearest(people: NearbyPerson[], followedIds: readonly string[], now: Date) {
  const followed = new Set(followedIds);
  const own = people.filter((person) => followed.has(person.id) && isOnline(person, now));
  return own.length ? own : people;
}

export const matchesOf = (people: NearbyPerson[]): Match[] =>
  people
    .filter(({ distance_km }) => distance_km <= MATCH_KM)
    .map((person) => ({
      ...person,
      matchScore: Math.min(99, Math.round((person.vibe_score || 0) / 10)),
      overlap: (person.interests ?? []).slice(0, 3),
    }))
    .filter(({ matchScore }) => matchScore > 0);

/** People around, none before this device knows where it is; undefined while they are read, null if they can't be. */
export function useNearbyPeople() {
  const { userId, place, turn } = useExploreShared();
  const { value, state } = useRead(
    `${userId} ${place?.lat} ${place?.lon}`,
    async () => {
      if (!userId || !place) return { people: [], followedIds: [] };
      const [people, followedIds] = await Promise.all([
        DiscoveryManager.findNearbyRavazu(userId, AROUND_KM),
        UserManager.getFollowedIds(userId),
      ]);
      return people && { people: people === 'enough' ? [] : people, followedIds };
    },
    String(turn),
  );
  return value ?? (state === 'error' ? null : undefined);
}
