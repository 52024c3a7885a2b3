import { useContext } from 'react';
import { createAppContext } from '../../core/hooks/createAppContext';
import type { IdentityMode, IdentityModeKey } from './modes';
import type { Position, ProfilePrivacy } from './privacy';

export interface IdentityState {
  identityMode: IdentityModeKey;
  modeConfig: IdentityMode;
  allModes: Record<IdentityModeKey, IdentityMode>;
  /** True while a beacon makes the user visible in Incognito mode. */
  beaconActive: boolean;
  /** True until the user's mode is known. */
  loading: boolean;
  /** Throws if this device can't store the choice. */
  setIdentityMode: (key: string) => Promise<void>;
  /** State after "Disappear now". While "going", others may still see the user; "gone" can be undone. */
  hidden: 'going' | 'gone' | null;
  /** Hides the user everywhere at once. Retries automatically if the device is offline. */
  disappear: () => Promise<void>;
  /** Restores the previous mode and settings. */
  comeBack: () => Promise<void>;
  /** True while nearby people can see that the user is there. */
  isLive: boolean;
  /** Shows the user at this position for an hour. Returns false if it wasn't stored. */
  goLive: (position: Position) => Promise<boolean>;
  dropBeacon: () => void;
  retractBeacon: () => void;
  /** Returns the user's position as others may see it; null if they may not. */
  applyLocationPrivacy: (lat: number, lon: number) => Position | null;
  /** Returns a profile as the user may see it; null for other users in Incognito mode without a beacon. */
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
