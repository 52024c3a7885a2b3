import { useIsHidden } from '../../shell/identity/useIsHidden';
import { useAuth } from '../../shell/session/useAuth';

/** Returns whether others can find the user's offers in the marketplace; hidden users aren't listed. */
export function useIsListedInMarket() {
  const isHidden = useIsHidden();
  const { profile } = useAuth();
  return !isHidden && profile?.is_discoverable !== false;
}
