import { createContext, type ReactNode, useContext, useState } from 'react';
import { useAuth } from '../session/AuthProvider';
import { IDENTITY_MODES, type IdentityMode, type IdentityModeKey } from './modes';
import {
  fuzzLocation,
  getGhostAlias,
  type Position,
  type PrivateProfile,
  profileSeenBy,
  steadyBlur,
} from './privacy';
import { useOwnIdentity } from './useOwnIdentity';

export { fuzzLocation, getGhostAlias };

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

const IdentityContext = createContext<IdentityState | null>(null);

export function useIdentity(): IdentityState {
  const state = useContext(IdentityContext);
  if (!state) throw new Error('useIdentity must be used within IdentityProvider');
  return state;
}

/** How the signed-in user appears to others, and what the user may see of them. */
export function IdentityProvider({ children }: { children: ReactNode }) {
  const { user } = useAuth();
  const userId = user?.id ?? null;
  const own = useOwnIdentity();
  const [blur] = useState(steadyBlur);
  const visible = own.mode !== 'celebrity' || own.beacon;

  const state: IdentityState = {
    identityMode: own.mode,
    modeConfig: IDENTITY_MODES[own.mode],
    allModes: IDENTITY_MODES,
    beaconActive: own.beacon,
    loading: own.loading,
    setIdentityMode: own.setMode,
    dropBeacon: () => own.setBeacon(true),
    retractBeacon: () => own.setBeacon(false),
    applyLocationPrivacy(lat, lon) {
      if (own.mode === 'ghost') return blur(lat, lon);
      return visible ? { lat, lon } : null;
    },
    applyProfilePrivacy: (profile, id) => profileSeenBy({ userId, mode: own.mode }, profile, id),
    isVisible: () => visible,
    getGhostAlias,
  };
  return <IdentityContext value={state}>{children}</IdentityContext>;
}
