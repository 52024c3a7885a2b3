import { readOwnProfileRow, recentOwnProfileRow } from '../../core/backend/ownProfileRow';
import type { OwnProfile } from '../../data/records';

/** What the whole app knows of its own user: every column, the private ones too. */
export type SessionProfile = OwnProfile;

/**
 * Null when there is no row yet, undefined when it could not be read. At the start somebody else may have asked
 * for the row already; `anew` reads it again.
 */
export const readOwnProfile = (
  userId: string,
  forceRefresh = false,
): Promise<SessionProfile | null | undefined> =>
  (!forceRefresh && recentOwnProfileRow(userId)) || readOwnProfileRow(userId);
