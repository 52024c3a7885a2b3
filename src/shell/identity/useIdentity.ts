import { useContext } from 'react';
import { createAppContext } from '../../core/hooks/createAppContext';
import type { IdentityMode, IdentityModeKey } from './modes';
import type { Position, ProfilePrivacy } from './privacy';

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
  /** After "Disappear now". While "going", others may still see the user; "gone" has a way back. */
  hidden: 'going' | 'gone' | null;
  /** Vanishes everywhere at once; finishes by itself when there is no connection. */
  disappear: () => Promise<void>;
  /** Mode and switches as they were before. */
  comeBack: () => Promise<void>;
  /** Nearby people see the user as there right now. */
  isLive: boolean;
  /** For an hour, at this position; false when it was not stored. */
  goLive: (position: Position) => Promise<boolean>;
  dropBeacon: () => void;
  retractBeacon: () => void;
  /** The user's own position as others may know it; null when they may not. */
  applyLocationPrivacy: (lat: number, lon: number) => Position | null;
  /** Somebody's profile as the user may see it; null when that person is hidden. */
  applyProfilePrivacy: <P extends ProfilePrivacy>(
    profile: P | null | undefined,
    userId?: string | null,
  ) => (P & { _isGhost?: true }) | null;
  isVisible: () => boolean;
  getGhostAlias: (seed?: string) => string;
}

export const IdentityContext = createAppContext<IdentityState | null>(null);

export function useIdentity(): IdentityState {
  const state = useContext(IdentityContext);
  if (!state) throw new Error('useIdentity must be used within IdentityProvider');
  return state;
}
