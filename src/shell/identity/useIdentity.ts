import { createContext, useContext } from 'react';
import type { IdentityMode, IdentityModeKey } from './modes';
import type { Position, PrivateProfile } from './privacy';

export interface IdentityState {
  identityMode: IdentityModeKey;
  modeConfig: IdentityMode;
  allModes: Record<IdentityModeKey, IdentityMode>;
  /** Shows somebody in Incognito mode to others. */
  beaconActive: boolean;
  /** Until it is known how the user stands. */
  loading: boolean;
  /** Raises when this device could not keep the choice. */
  setIdentityMode: (key: string) => Promise<void>;
  dropBeacon: () => void;
  retractBeacon: () => void;
  /** The user's own position as others may know it; null when they may not. */
  applyLocationPrivacy: (lat: number, lon: number) => Position | null;
  /** Somebody's profile as the user may see it; null when that person is hidden. */
  applyProfilePrivacy: <P extends PrivateProfile>(
    profile: P | null | undefined,
    userId?: string | null,
  ) => (P & { _isGhost?: true }) | null;
  isVisible: () => boolean;
  getGhostAlias: (seed?: string) => string;
}

export const IdentityContext = createContext<IdentityState | null>(null);

export function useIdentity(): IdentityState {
  const state = useContext(IdentityContext);
  if (!state) throw new Error('useIdentity must be used within IdentityProvider');
  return state;
}
