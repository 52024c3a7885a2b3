import { GeoUtils } from '../../core/geo';
import type { IdentityModeKey } from './modes';

const ALIAS_ADJECTIVES = ['Shadow', 'Mystic', 'Phantom', 'Neon', 'Silent', 'Blazing', 'Cosmic', 'Lunar'];
const ALIAS_NOUNS = ['Mover', 'Raroz', 'Ghost', 'Runner', 'Signal', 'Veziz', 'Echo', 'Trace'];
const EARTH_RADIUS_M = 6_371_000;
const RADIANS_PER_DEGREE = Math.PI / 180;

/** Returns the same alias for a user on every device. Must match `app.ghost_alias` in the database. */
export function getGhostAlias(seed = '') {
  let sum = 0;
  for (let index = 0; index < seed.length; index++) sum += seed.charCodeAt(index);
  return ALIAS_ADJECTIVES[sum % 8] + ALIAS_NOUNS[Math.floor(sum / 4) % 8];
}

export interface Position {
  lat: number;
  lon: number;
}

/** Returns a random position within the radius in metres. */
export function fuzzLocation(lat: number, lon: number, radius = 500): Position {
  const angle = Math.random() * 2 * Math.PI;
  const distance = Math.random() * radius;
  return {
    lat: lat + (distance * Math.cos(angle)) / EARTH_RADIUS_M / RADIANS_PER_DEGREE,
    lon:
      lon +
      (distance * Math.sin(angle)) /
        (EARTH_RADIUS_M * Math.cos(lat * RADIANS_PER_DEGREE)) /
        RADIANS_PER_DEGREE,
  };
}

/**
 * Returns a function that blurs positions. It returns the same result while the user stays within the radius,
 * because many random ones would reveal the true position.
 */
export function createStableBlur(radius = 500) {
  let last: Position | null = null;
  return (lat: number, lon: number): Position => {
    if (!last || GeoUtils.getDistance(last.lat, last.lon, lat, lon) * 1000 > radius)
      last = fuzzLocation(lat, lon, radius);
    return last;
  };
}

/** The profile columns that control its visibility. */
export interface ProfilePrivacy {
  id?: string | null;
  identity_mode?: string | null;
  is_beacon_active?: boolean | null;
  beacon_expires_at?: string | null;
}

/** Returns whether the beacon is on. A beacon with an end time expires by itself. */
export const hasActiveBeacon = (profile: ProfilePrivacy, now: number) =>
  profile.is_beacon_active === true &&
  !(profile.beacon_expires_at && Date.parse(profile.beacon_expires_at) <= now);

interface Viewer {
  userId: string | null;
  mode: IdentityModeKey;
}

/** Returns the profile as the viewer may see it; null for other users in Incognito mode without a beacon. */
export function visibleProfileOf<P extends ProfilePrivacy>(
  viewer: Viewer,
  profile: P | null | undefined,
  userId?: string | null,
): (P & { _isGhost?: true }) | null {
  if (!profile) return null;
  const isOwn = !!userId && userId === viewer.userId;
  const mode = profile.identity_mode || (isOwn ? viewer.mode : 'public');
  if (mode === 'ghost') {
    const alias = getGhostAlias(userId || profile.id || '');
    const hidden = { username: alias, display_name: alias, avatar_url: null, real_name: null };
    return { ...profile, ...hidden, _isGhost: true };
  }
  const isVisible = mode !== 'celebrity' || isOwn || hasActiveBeacon(profile, Date.now());
  return isVisible ? profile : null;
}
