/*
 * Supplies the signed-in user's profile row, preferring the session's profile over a copy kept on
 * the device. The effect saves the profile under the user's id, cut down to the listed columns,
 * and reads that copy back while there is a user but no profile.
 */
import { useEffect, useState } from 'react';
import { OwnPageCache } from '../../data/kit/twoLevelCache';
import type { SessionProfile } from '../../shell/session/ownProfile';
import { useAuth } from '../../shell/session/useAuth';

/**
 * Defines both the row type and what is cached. A column added here is missing from copies saved
 * earlier until the next save.
 */
const PROFILE_COLUMNS = [
  'id',
  'username',
  'display_name',
  'avatar_url',
  'cover_url',
  'bio',
  'location',
  'city',
  'website',
  'gender',
  'birth_date',
  'birth_year',
  'age',
  'looking_for',
  'preferred_areas',
  'profile_gallery',
  'vibe_score',
  'social_integrity_score',
  'xp',
  'current_streak',
  'followers_count',
  'show_online',
  'is_discoverable',
  'share_events',
  'writing_style',
  'career_title',
  'career_description',
  'looks_description',
] as const satisfies (keyof SessionProfile)[];

/** Profile columns shown on the own profile and in the settings. */
export type OwnProfileRow = Pick<SessionProfile, (typeof PROFILE_COLUMNS)[number]>;

/** Prevents several components from caching the same row. */
let lastCachedProfile: SessionProfile | null = null;

/** The user's profile row; from the cache while loading and offline. */
export function useOwnProfileRow(): OwnProfileRow | null {
  const { user, profile } = useAuth();
  const userId = user?.id;
  const [cachedRow, setCachedRow] = useState<OwnProfileRow | null>(null);
  useEffect(() => {
    if (!userId) return;
    if (profile) {
      // Compared by identity: another component with the same object skips the write, while a new
      // object is saved.
      if (profile === lastCachedProfile) return;
      lastCachedProfile = profile;
      const displayedColumns = Object.fromEntries(PROFILE_COLUMNS.map((column) => [column, profile[column]]));
      void OwnPageCache.save(userId, displayedColumns);
    } else void OwnPageCache.getStale<OwnProfileRow>(userId).then(setCachedRow);
  }, [userId, profile]);
  // After a change of user the state can still hold the previous user's row, so the id is checked
  // before it is shown.
  return profile ?? (cachedRow?.id === userId ? cachedRow : null);
}
