import { type IdentityModeKey, isIdentityMode } from './modes';
import type { ProfilePrivacy } from './privacy';

/** Privacy mode and beacon, as stored in the profile. */
export interface IdentitySettings {
  identity_mode: IdentityModeKey;
  is_beacon_active: boolean;
  beacon_expires_at: string | null;
}

export const settingsWithoutBeacon = (mode: IdentityModeKey): IdentitySettings => ({
  identity_mode: mode,
  is_beacon_active: false,
  beacon_expires_at: null,
});

export const identitySettingsOf = ({
  identity_mode,
  is_beacon_active,
  beacon_expires_at,
}: ProfilePrivacy): IdentitySettings => ({
  identity_mode: isIdentityMode(identity_mode) ? identity_mode : 'public',
  is_beacon_active: is_beacon_active === true,
  beacon_expires_at: beacon_expires_at ?? null,
});

/** Returns the end of the beacon as a timestamp; 0 if it has none. */
export const beaconExpiresAt = ({ beacon_expires_at }: Pick<IdentitySettings, 'beacon_expires_at'>) =>
  beacon_expires_at ? Date.parse(beacon_expires_at) : 0;
