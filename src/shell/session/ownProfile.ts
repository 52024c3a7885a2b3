import { readOwnProfileRow, recentOwnProfileRow } from '../../core/backend/ownProfileRow';
import type { OwnProfile } from '../../data/records';

/** The signed-in user's own profile, with all private columns. */
export type SessionProfile = OwnProfile;

/**
 * Reads the user's own profile: null if there is no row yet, undefined if reading failed. Reuses a read from
 * moments ago, unless `forceRefresh` is set.
 */
export const readOwnProfile = (
  userId: string,
  forceRefresh = false,
): Promise<SessionProfile | null | undefined> =>
  (!forceRefresh && recentOwnProfileRow(userId)) || readOwnProfileRow(userId);
