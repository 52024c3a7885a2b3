import { BlockManager } from './blockManager';

type Blocked = NonNullable<Awaited<ReturnType<typeof BlockManager.getBlockedPeople>>>[number];

/**
 * Members with the names of those whom the reader has blocked. Their profiles can't be read any more, and whoever runs a
 * crew or club has to know whom to send away.
 */
export async function withBlocked<M extends { user_id: string; profiles: object | null }>(
  members: M[] | undefined,
) {
  const isWhole = members?.every(({ profiles }) => profiles) !== false;
  const blocked = isWhole ? [] : await BlockManager.getBlockedPeople();
  const nameOf = (userId: string): Blocked | null => blocked?.find(({ id }) => id === userId) ?? null;
  return members?.map((member) => ({
    ...member,
    profiles: (member.profiles as M['profiles']) ?? nameOf(member.user_id),
  }));
}
