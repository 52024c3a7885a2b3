import { BlockManager } from './blockManager';

type Named = NonNullable<Awaited<ReturnType<typeof BlockManager.getBlockedPeople>>>[number];

/**
 * Members with the names of those whom the reader has blocked. Their profiles can't be read any more, and whoever runs a
 * crew or club has to know whom to send away. `others` reads whom else it names beside their profiles.
 */
export async function withBlocked<M extends { user_id: string; profiles: object | null }>(
  members: M[] | undefined,
  others?: () => Promise<Named[] | undefined>,
) {
  const isWhole = members?.every(({ profiles }) => profiles) !== false;
  const named = isWhole ? [] : await Promise.all([BlockManager.getBlockedPeople(), others?.()]);
  const nameOf = (userId: string): Named | null => named.flat().find((one) => one?.id === userId) ?? null;
  return members?.map((member) => ({
    ...member,
    profiles: (member.profiles as M['profiles']) ?? nameOf(member.user_id),
  }));
}
