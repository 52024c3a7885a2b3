import { matchesName } from '../../core/text/matchesName';
import { UserManager } from '../../data/people/userManager';
import type { Person } from '../../shell/screens';

export interface FollowedPeople {
  /** Most recently followed people. */
  people: readonly Person[];
  /** Ids of all followed people. */
  ids: ReadonlySet<string>;
}

/** Fetches the followed people; undefined if the request failed. */
export async function readFollowedPeople(userId: string): Promise<FollowedPeople | undefined> {
  const [people, ids] = await Promise.all([
    UserManager.getFollowList(userId, 'following'),
    UserManager.getFollowedIds(userId),
  ]);
  return people && { people, ids: new Set(ids) };
}

/**
 * Returns the followed people and search results that match the name, followed ones first. This also drops
 * results of an earlier search text.
 */
export function selectablePeople(
  name: string,
  followed: FollowedPeople | undefined,
  results: readonly Person[] = [],
) {
  const followedPeople = followed?.people ?? [];
  const otherResults = name
    ? results.filter(({ id }) => !followedPeople.some((person) => person.id === id))
    : [];
  const isFollowed = ({ id }: Person) => !!followed?.ids.has(id);
  return [
    ...followedPeople,
    ...otherResults.filter(isFollowed),
    ...otherResults.filter((person) => !isFollowed(person)),
  ].filter(({ username, display_name }) => matchesName([username, display_name], name));
}
