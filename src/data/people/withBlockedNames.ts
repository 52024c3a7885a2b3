import { BlockManager } from './blockManager';

type NamedPerson = NonNullable<Awaited<ReturnType<typeof BlockManager.getBlockedPeople>>>[number];

/**
 * Members with the names of those whom the reader has blocked. Their profiles can't be read any more, and whoever runs a
 * crew or club has to know whom to send away. `others` reads whom else it names beside their profiles.
 */
export async function withBlockedNames<M extends { user_id: string; profiles: object | null }>(
  members: M[] | undefined,
  readOtherNames?: () => Promise<NamedPerson[] | undefined>,
) {
  const isWhole = members?.every(({ profiles }) => profiles) !== false;
  const namedPeople = isWhole ? [] : await Promise.all([BlockManager.getBlockedPeople(), readOtherNames?.()]);
  const nameOf = (userId: string): NamedPerson | null =>
    namedPeople.flat().find((person) => person?.id === userId) ?? null;
  return members?.map((member) => ({
    ...member,
    profiles: (member.profiles as M['profiles']) ?? nameOf(member.user_id),
  }));
}
