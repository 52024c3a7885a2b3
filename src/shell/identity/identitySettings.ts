import { type IdentityModeKey, isIdentityMode } from './modes';
import type { ProfilePrivacy } from './privacy';

/** How a person stands towards others, in the columns of the profile. */
export interface IdentitySettings {
  identity_mode: IdentityModeKey;
  is_beacon_active: boolean;
  beacon_expires_at: string | null;
}

export const withoutBeacon = (mode: IdentityModeKey): IdentitySettings => ({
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

/** When the beacon goes out; 0 for one that does not. */
export const beaconExpiresAt = ({ beacon_expires_at }: Pick<IdentitySettings, 'beacon_expires_at'>) =>
  beacon_expires_at ? Date.parse(beacon_expires_at) : 0;
