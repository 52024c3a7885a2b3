import { type ReactNode, useState } from 'react';
import { useAuth } from '../session/useAuth';
import { IDENTITY_MODES } from './modes';
import { createStableBlur, fuzzLocation, getGhostAlias, visibleProfileOf } from './privacy';
import { IdentityContext, type IdentityState } from './useIdentity';
import { useOwnIdentity } from './useOwnIdentity';

export { fuzzLocation, getGhostAlias };

/** Provides the user's privacy mode, and filters what the user may see of others. */
export function IdentityProvider({ children }: { children: ReactNode }) {
  const { user } = useAuth();
  const userId = user?.id ?? null;
  const ownIdentity = useOwnIdentity();
  const [blur] = useState(createStableBlur);
  const visible = ownIdentity.mode !== 'celebrity' || ownIdentity.beacon;

  const state: IdentityState = {
    identityMode: ownIdentity.mode,
    modeConfig: IDENTITY_MODES[ownIdentity.mode],
    allModes: IDENTITY_MODES,
    beaconActive: ownIdentity.beacon,
    loading: ownIdentity.loading,
    setIdentityMode: ownIdentity.setMode,
    hidden: ownIdentity.hidden,
    isLive: ownIdentity.isLive,
    goLive: ownIdentity.goLive,
    disappear: ownIdentity.disappear,
    comeBack: ownIdentity.comeBack,
    dropBeacon: () => ownIdentity.setBeacon(true),
    retractBeacon: () => ownIdentity.setBeacon(false),
    applyLocationPrivacy(lat, lon) {
      if (ownIdentity.mode === 'ghost') return blur(lat, lon);
      return visible ? { lat, lon } : null;
    },
    applyProfilePrivacy: (profile, id) => visibleProfileOf({ userId, mode: ownIdentity.mode }, profile, id),
    isVisible: () => visible,
    getGhostAlias,
  };
  return <IdentityContext value={state}>{children}</IdentityContext>;
}
