import { isNamed } from '../../core/text/isNamed';
import { UserManager } from '../../data/people/userManager';
import type { Person } from '../../shell/doors';

export interface Followed {
  /** The latest of them. */
  people: readonly Person[];
  /** All of them. */
  ids: ReadonlySet<string>;
}

/** Whom the user follows; undefined when they could not be read. */
export async function readFollowed(userId: string): Promise<Followed | undefined> {
  const [people, ids] = await Promise.all([
    UserManager.getFollowList(userId, 'following'),
    UserManager.getFollowedIds(userId),
  ]);
  return people && { people, ids: new Set(ids) };
}

/** Who goes by a name, of all who are known and were found: followed ones first. Answers to an earlier name don't count. */
export function choosable(name: string, followed: Followed | undefined, found: readonly Person[] = []) {
  const known = followed?.people ?? [];
  const others = name ? found.filter(({ id }) => !known.some((one) => one.id === id)) : [];
  const isFollowed = ({ id }: Person) => !!followed?.ids.has(id);
  return [...known, ...others.filter(isFollowed), ...others.filter((one) => !isFollowed(one))].filter(
    ({ username, display_name }) => isNamed([username, display_name], name),
  );
}
