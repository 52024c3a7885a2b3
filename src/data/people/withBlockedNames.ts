import { BlockManager } from './blockManager';

type NamedPerson = NonNullable<Awaited<ReturnType<typeof BlockManager.getBlockedPeople>>>[number];

/**
 * Adds the names of members whom the viewer has blocked. Their profiles aren't readable, but owners of a crew
 * or club must be able to manage them. `readOtherNames` reads further names.
 */
export async function withBlockedNames<M extends { user_id: string; profiles: object | null }>(
  members: M[] | undefined,
  readOtherNames?: () => Promise<NamedPerson[] | undefined>,
) {
  const isComplete = members?.every(({ profiles }) => profiles) !== false;
  const namedPeople = isComplete
    ? []
    : await Promise.all([BlockManager.getBlockedPeople(), readOtherNames?.()]);
  const nameOf = (userId: string): NamedPerson | null =>
    namedPeople.flat().find((person) => person?.id === userId) ?? null;
  return members?.map((member) => ({
    ...member,
    profiles: (member.profiles as M['profiles']) ?? nameOf(member.user_id),
  }));
}
