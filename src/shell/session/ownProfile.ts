import { readOwnRow, recentOwnRow } from '../../core/backend/ownRow';
import type { OwnProfile } from '../../data/records';

const COLUMNS = [
  'id',
  'username',
  'display_name',
  'avatar_url',
  'bio',
  'vibe_score',
  'is_verified',
  'is_online',
  'last_seen',
  'identity_mode',
  'is_beacon_active',
  'beacon_expires_at',
  'is_discoverable',
  'push_token',
  'interests',
  'location',
  'city',
  'country',
  'birth_date',
  'career_title',
  'career_description',
  'looks_description',
  'profile_gallery',
  'share_events',
  'show_online',
  'gender',
  'updated_at',
] as const satisfies (keyof OwnProfile)[];

/** What the whole app knows of its own user; other columns only after they were edited here. */
export type SessionProfile = Pick<OwnProfile, (typeof COLUMNS)[number]> & Partial<OwnProfile>;

/**
 * Null when there is no row yet, undefined when it could not be read. At the start somebody else may have asked
 * for the row already; `anew` reads it again.
 */
export async function readOwnProfile(
  userId: string,
  anew = false,
): Promise<SessionProfile | null | undefined> {
  const row = await ((!anew && recentOwnRow(userId)) || readOwnRow(userId));
  return row && (Object.fromEntries(COLUMNS.map((name) => [name, row[name]])) as SessionProfile);
}
