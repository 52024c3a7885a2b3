import { type ReactNode, useState } from 'react';
import { useAuth } from '../session/useAuth';
import { IDENTITY_MODES } from './modes';
import { fuzzLocation, getGhostAlias, profileSeenBy, steadyBlur } from './privacy';
import { IdentityContext, type IdentityState } from './useIdentity';
import { useOwnIdentity } from './useOwnIdentity';

export { fuzzLocation, getGhostAlias };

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
    hidden: own.hidden,
    isLive: own.isLive,
    goLive: own.goLive,
    disappear: own.disappear,
    comeBack: own.comeBack,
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
