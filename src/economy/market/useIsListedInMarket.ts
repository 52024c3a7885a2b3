import { useIsHidden } from '../../shell/identity/useIsHidden';
import { useAuth } from '../../shell/session/useAuth';

/**
 * Returns whether the marketplace shows the user's offers: not in ghost or incognito mode, and only if they
 * are discoverable.
 */
export function useIsListedInMarket() {
  const isHidden = useIsHidden();
  const { profile } = useAuth();
  return !isHidden && profile?.is_discoverable !== false;
}
