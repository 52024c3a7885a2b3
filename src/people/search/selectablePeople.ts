import { matchesName } from '../../core/text/matchesName';
import { UserManager } from '../../data/people/userManager';
import type { Person } from '../../shell/screens';

export interface FollowedPeople {
  /** The latest of them. */
  people: readonly Person[];
  /** All of them. */
  ids: ReadonlySet<string>;
}

/** Whom the user follows; undefined when they could not be read. */
export async function readFollowedPeople(userId: string): Promise<FollowedPeople | undefined> {
  const [people, ids] = await Promise.all([
    UserManager.getFollowList(userId, 'following'),
    UserManager.getFollowedIds(userId),
  ]);
  return people && { people, ids: new Set(ids) };
}

/** Who goes by a name, of all who are known and were found: followed ones first. Answers to an earlier name don't count. */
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
